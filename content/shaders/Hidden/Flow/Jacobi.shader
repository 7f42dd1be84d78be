# One step toward the right pressure.
shader   Hidden/Flow/Jacobi
include  flow.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    result = vec4(Pressed(uv, vec4(texture(_SubTex, uv - texel.xz).y, texture(_SubTex, uv + texel.xz).y,
                                   texture(_SubTex, uv - texel.zy).y, texture(_SubTex, uv + texel.zy).y)), 0.0, 1.0);
}
