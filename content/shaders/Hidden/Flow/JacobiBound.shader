# One step toward the right pressure. Walls press back as much as they are pressed.
shader   Hidden/Flow/JacobiBound
include  flow.glsl

fragment
float Pressure(vec2 at) { return texture(_SubTex, IsWall(at) ? uv : at).y; }

void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    result = vec4(Pressed(uv, vec4(Pressure(uv - texel.xz), Pressure(uv + texel.xz), Pressure(uv - texel.zy),
                                   Pressure(uv + texel.zy))), 0.0, 1.0);
}
