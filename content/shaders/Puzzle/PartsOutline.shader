# The outline of a part that lies in the tray as a picture, where it belongs. Each one glimmers in its own time: the red of
# its colour tells when.
shader   Puzzle/PartsOutline
texture  _MainTex  = white
colour   _Color    = #FFD54A
number   _AlphaCut = 0
queue    transparent

cull     off
depth    less-equal
blend    alpha premultiplied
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
uniform vec4 _Zelk_RealTime;
void main() {
    float glimmer = 0.75 + 0.25 * sin(2.5 * _Zelk_RealTime.y + 6.2832 * colour.r);
    result = vec4(_Color.rgb, texture(_MainTex, place).a * colour.a * glimmer);
    if (result.a <= _AlphaCut) discard;
}
