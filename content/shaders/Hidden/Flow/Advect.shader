# The liquid carries itself along.
shader   Hidden/Flow/Advect
include  texels.glsl
include  flow.glsl

fragment
void main() { result = vec4(Advected(uv), 0.0, 1.0); }
