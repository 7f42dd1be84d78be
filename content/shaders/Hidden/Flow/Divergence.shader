# How much more flows away than arrives. The pressure begins with that of the last step.
shader   Hidden/Flow/Divergence
include  flow.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    float away = Flow(uv + texel.xz).x - Flow(uv - texel.xz).x + Flow(uv + texel.zy).y - Flow(uv - texel.zy).y;
    result = vec4(0.5 / _FlowParams.x * away, 0.9 * texture(_SubTex, uv).y, 0.0, 1.0);
}
