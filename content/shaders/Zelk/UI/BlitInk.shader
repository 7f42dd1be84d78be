# Ink on the picture, below the UI. It does not count as UI itself.
shader   Zelk/UI/BlitInk
texture  _MainTex = clear
colour   _Color   = #2E4F6B
queue    transparent

cull     off
depth    less-equal
blend    alpha keep
vertex
out vec4 colour;
out vec2 place;
void main() {
    colour = Colour * _Color;
    place = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
out vec4 result;
void main() { result = vec4(colour.rgb, colour.a * smoothstep(0.06, 0.5, texture(_MainTex, place).r) * 0.8); }
