# The shadow on the picture, below the UI and to the lower right of it. It does not count as UI itself.
shader   Zelk/UI/BlitShadow
texture  _MainTex = clear
vector   _Offset  = 0.006 -0.016 0 0
queue    transparent

cull     off
depth    less-equal
blend    alpha keep
vertex
out vec4 colour;
out vec2 place;
void main() {
    colour = Colour;
    place = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy - _Offset.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
out vec4 result;
void main() { result = texture(_MainTex, place) * colour; }
