# The liquid gives way to the pressure.
shader   Hidden/Flow/Gradient
include  flow.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    vec2 rise = vec2(texture(_SubTex, uv + texel.xz).y - texture(_SubTex, uv - texel.xz).y,
                     texture(_SubTex, uv + texel.zy).y - texture(_SubTex, uv - texel.zy).y);
    result = vec4(Flow(uv) - 0.5 / _FlowParams.x * rise, 0.0, 1.0);
}
