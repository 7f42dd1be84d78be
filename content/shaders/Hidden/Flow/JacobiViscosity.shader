# A thick liquid: its velocities come nearer to those beside them.
shader   Hidden/Flow/JacobiViscosity
include  flow.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    vec2 around = Flow(uv + texel.xz) + Flow(uv - texel.xz) + Flow(uv + texel.zy) + Flow(uv - texel.zy);
    result = vec4(mix(Flow(uv), _FlowParams.z * around, 0.5), 0.0, 1.0);
}
