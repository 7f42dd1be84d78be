# The liquid carries itself along, and is pushed.
shader   Hidden/Flow/AdvectWithFlowmap
texture  _FlowTex = clear
texture  _SubTex  = clear
texture  _AffectedFlowmapTex = clear
include  flow.glsl

fragment
void main() { result = vec4(Advected() + texture(_AffectedFlowmapTex, uv).rg, 0.0, 0.0); }
