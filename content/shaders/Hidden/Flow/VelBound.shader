# Nothing flows in walls.
shader   Hidden/Flow/VelBound
include  texels.glsl
include  flow.glsl

fragment
void main() { result = vec4(IsWall(uv) ? vec2(0.0) : Flow(uv), 0.0, 1.0); }
