# The liquid carries itself along.
shader   Hidden/Flow/Advect
texture  _FlowTex = clear
texture  _SubTex  = clear
include  flow.glsl

fragment
void main() { result = vec4(Advected(), 0.0, 0.0); }
