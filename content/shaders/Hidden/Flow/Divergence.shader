# How much more flows away from each place than comes there. The pressure begins anew.
shader   Hidden/Flow/Divergence
texture  _FlowTex = clear
texture  _SubTex  = clear
include  flow.glsl

fragment
void main() { result = vec4(0.5 * (Velocity(1, 0).x - Velocity(-1, 0).x + Velocity(0, 1).y - Velocity(0, -1).y), 0.0, 0.0, 0.0); }
