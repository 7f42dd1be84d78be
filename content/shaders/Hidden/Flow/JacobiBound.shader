# The same, between walls.
shader   Hidden/Flow/JacobiBound
texture  _FlowTex = clear
texture  _SubTex  = clear
texture  _BoundTex = clear
include  flow.glsl

fragment
void main() { result = vec4(Relaxed(texture(_BoundTex, uv).r), 0.0, 0.0); }
