# How steep the water is, to the right and upwards.
shader   Hidden/Wave/MakeNormal
texture  _MainTex  = clear
texture  _BoundTex = clear
include  wave.glsl

fragment
void main() {
    vec2 slope = vec2(State(uv, 1.0, 0.0).r - State(uv, -1.0, 0.0).r, State(uv, 0.0, 1.0).r - State(uv, 0.0, -1.0).r);
    result = vec4(slope * (1.0 - texture(_BoundTex, uv).r), 0.0, 0.0);
}
