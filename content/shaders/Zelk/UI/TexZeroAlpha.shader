# A picture in place of the game that is fading in or out. The frame's alpha, which tells where UI is, becomes 0.
shader   Zelk/UI/TexZeroAlpha
texture  _MainTex = white
queue    transparent

cull     off
depth    less-equal
blend    alpha clear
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
void main() { result = texture(_MainTex, place) * colour; }
