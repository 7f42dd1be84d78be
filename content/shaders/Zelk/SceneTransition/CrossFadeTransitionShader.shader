# The old picture gives way to the new one.
shader   Zelk/SceneTransition/CrossFadeTransitionShader
texture  _MainTex
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.

fragment
void main() { result = vec4(texture(_MainTex, uv).rgb, 1.0 - _TransitionProgressParam.z); }
