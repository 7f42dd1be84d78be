# The part of a picture of the screen that a transition covers.
shader   Zelk/SceneTransition/BlitRect
texture  _MainTex
vector   _TransitionCanvasRect    # Its lower left and upper right corner, from 0 to 1.

fragment
void main() {
    vec2 size = _TransitionCanvasRect.zw - _TransitionCanvasRect.xy, place = _TransitionCanvasRect.xy + size * uv;
    // All that lies under a texel of a smaller picture counts.
    vec2 wide = max(size * TargetSize.zw - 1.0 / vec2(textureSize(_MainTex, 0)), 0.0);
    vec3 sum = vec3(0.0);
    for (int i = 0; i < 16; i++) sum += texture(_MainTex, place + wide * (vec2(float(i % 4), float(i / 4)) / 4.0 - 0.375)).rgb;
    result = vec4(sum / 16.0, 1.0);
}
