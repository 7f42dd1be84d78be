# The pressure pushes the liquid, so that as much comes to each place as flows away.
shader   Hidden/Flow/Gradient
texture  _FlowTex = clear
texture  _SubTex  = clear
include  flow.glsl

fragment
void main() { result = vec4(Velocity(0, 0) - 0.5 * vec2(Params(1, 0).g - Params(-1, 0).g, Params(0, 1).g - Params(0, -1).g), 0.0, 0.0); }
