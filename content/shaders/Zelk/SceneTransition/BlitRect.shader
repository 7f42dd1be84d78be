# The part of a picture of the screen that a transition covers.
shader   Zelk/SceneTransition/BlitRect
texture  _MainTex
vector   _TransitionCanvasRect    # Its lower left and upper right corner, from 0 to 1.

fragment
void main() {
    result = vec4(texture(_MainTex, mix(_TransitionCanvasRect.xy, _TransitionCanvasRect.zw, uv)).rgb, 1.0);
}
