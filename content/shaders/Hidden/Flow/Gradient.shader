# The liquid gives way to the pressure.
shader   Hidden/Flow/Gradient
include  texels.glsl
include  flow.glsl

fragment
void main() {
    vec2 rise = vec2(Pressure(uv, 1, 0) - Pressure(uv, -1, 0), Pressure(uv, 0, 1) - Pressure(uv, 0, -1));
    result = vec4(Flow(uv, 0, 0) - 0.5 / _FlowParams.x * rise, 0.0, 1.0);
}
