# The pieces of a graphic that flies away like confetti. Each is a disc: Uv1 runs from 0 to 1 across it, and Position.z says by
# chance which go first.
shader   Zelk/UI/SimpleDissolve
texture  _MainTex  = white
texture  _Glyphs   = black
number   _Start    = 0      # By _Zelk_RealTime, in seconds.
queue    transparent
include  letters.glsl

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
uniform vec4 _Zelk_RealTime;
out vec4 colour;
out vec2 place;
out vec2 disc;
flat out float size;
void main() {
    float chance = Position.z, age = _Zelk_RealTime.y - _Start;
    float gone = clamp(age * 1.6 - chance * 0.9, 0.0, 1.0);
    colour = Colour;
    place = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    disc = Uv1.xy * 2.0 - 1.0;
    size = 1.5 * (1.0 - gone);
    PassLetter();
    // Up and to the side, as if somebody had blown.
    vec2 way = gone * gone * vec2(sin(chance * 97.0) * 90.0 + 50.0, 120.0 * fract(chance * 13.0) + 30.0);
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position.xy + way, 0.0, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
in vec2 disc;
flat in float size;
out vec4 result;
void main() {
    float edge = fwidth(disc.x) + 0.001, away = length(disc);
    float letter = Letter();
    result = texture(_MainTex, place) * colour;
    result.a *= letter * clamp((size - away) / edge, 0.0, 1.0);
    if (result.a <= 0.0) discard;
}
