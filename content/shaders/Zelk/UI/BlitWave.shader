# Light on the waves, from the upper left, and shade behind them. They do not count as UI themselves.
shader   Zelk/UI/BlitWave
texture  _MainTex = clear
queue    transparent

cull     off
depth    less-equal
blend    alpha keep
vertex
out vec4 colour;
out vec2 place;
void main() {
    colour = Colour;
    place = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
out vec4 result;
void main() {
    vec4 wave = texture(_MainTex, place);
    float light = dot(wave.rg - 0.5, vec2(0.7, -0.7)) * 4.0;
    result = vec4(light > 0.0 ? vec3(1.0) : vec3(0.13, 0.28, 0.36), clamp(abs(light), 0.0, 0.7)) * colour;
}
