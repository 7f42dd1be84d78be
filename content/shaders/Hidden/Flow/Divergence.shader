# How much more flows away than arrives. The pressure begins with that of the last step.
shader   Hidden/Flow/Divergence
include  texels.glsl
include  flow.glsl

fragment
void main() {
    float away = Flow(uv, 1, 0).x - Flow(uv, -1, 0).x + Flow(uv, 0, 1).y - Flow(uv, 0, -1).y;
    result = vec4(0.5 / _FlowParams.x * away, 0.9 * Pressure(uv, 0, 0), 0.0, 1.0);
}
