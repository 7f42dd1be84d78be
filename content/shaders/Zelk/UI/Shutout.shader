# A picture in place of the game, which is not drawn any more.
shader   Zelk/UI/Shutout
texture  _MainTex = white
queue    transparent

cull     off
depth    less-equal
blend    off clear
vertex
out vec2 place;
void main() {
    place = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec2 place;
out vec4 result;
void main() { result = texture(_MainTex, place); }
