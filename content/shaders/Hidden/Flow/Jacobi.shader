# One round on the way to the pressure that makes up for the divergence.
shader   Hidden/Flow/Jacobi
texture  _FlowTex = clear
texture  _SubTex  = clear
include  flow.glsl

fragment
void main() { result = vec4(Relaxed(0.0), 0.0, 0.0); }
