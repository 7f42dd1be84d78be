# The old picture becomes black, then black gives way to the new one.
shader   Zelk/SceneTransition/FadeTransitionShader
number   _OldStays = 0               # See TransitionCanvas.Drawing.cpp.
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.

fragment
void main() {
    result = vec4(vec3(0.0), _TransitionProgressParam.z > 0.0 ? 1.0 - _TransitionProgressParam.z : _TransitionProgressParam.x);
}
