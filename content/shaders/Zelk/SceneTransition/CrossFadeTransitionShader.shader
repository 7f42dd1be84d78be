# The old picture gives way to the new one.
shader   Zelk/SceneTransition/CrossFadeTransitionShader
number   _OldStays = 1    # See TransitionCanvas.Drawing.cpp.

fragment
void main() { result = vec4(0.0); }
