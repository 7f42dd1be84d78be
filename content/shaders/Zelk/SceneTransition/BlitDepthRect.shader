# The part of a screen's depth that a transition covers.
shader   Zelk/SceneTransition/BlitDepthRect
texture  _MainTex
vector   _TransitionCanvasRect    # Its lower left and upper right corner, from 0 to 1.

depth    always write
channels none
fragment
void main() {
    gl_FragDepth = texture(_MainTex, mix(_TransitionCanvasRect.xy, _TransitionCanvasRect.zw, uv)).r;
}
