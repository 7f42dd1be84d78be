# The liquid carries itself along, and a picture adds velocities.
shader   Hidden/Flow/AdvectWithFlowmap
texture  _AffectedFlowmapTex = clear
include  texels.glsl
include  flow.glsl

fragment
void main() { result = vec4(Advected(uv) + texture(_AffectedFlowmapTex, uv).rg, 0.0, 1.0); }
