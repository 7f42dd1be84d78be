# Nothing flows inside a wall.
shader   Hidden/Flow/VelBound
texture  _FlowTex = clear
texture  _SubTex  = clear
texture  _BoundTex = clear
include  flow.glsl

fragment
void main() { result = vec4(Velocity(0, 0) * (1.0 - texture(_BoundTex, uv).r), 0.0, 0.0); }
