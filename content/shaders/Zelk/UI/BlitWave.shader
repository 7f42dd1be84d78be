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
    float light = dot(wave.rg - 0.5, vec2(0.7, -0.7)) * 3.0;
    // Steep ones do not glare.
    float strength = abs(light) / (abs(light) + 1.0);
    result = (light > 0.0 ? vec4(1.0, 1.0, 1.0, strength) : vec4(0.2, 0.42, 0.52, 0.8 * strength)) * colour;
}
