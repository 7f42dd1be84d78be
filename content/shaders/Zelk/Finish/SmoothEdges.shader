# The last step of an ordinary frame: the camera's picture with smooth edges. As large as its source.
shader   Zelk/Finish/SmoothEdges
texture  _MainTex
include  edges.glsl

fragment
void main() { result = vec4(SmoothEdges(_MainTex), 1.0); }
