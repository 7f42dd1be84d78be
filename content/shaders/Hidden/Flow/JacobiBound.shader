# One step toward the right pressure. Walls press back as much as they are pressed.
shader   Hidden/Flow/JacobiBound
include  texels.glsl
include  flow.glsl

fragment
float AtWall(int x, int y) {
    bool isWall = IsWall(uv + vec2(x, y) * _TargetSize.xy);
    return Pressure(uv, isWall ? 0 : x, isWall ? 0 : y);
}

void main() {
    result = vec4(Pressed(uv, vec4(AtWall(-1, 0), AtWall(1, 0), AtWall(0, -1), AtWall(0, 1))), 0.0, 1.0);
}
