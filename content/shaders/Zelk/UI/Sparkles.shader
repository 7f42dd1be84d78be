# Little stars that fly out from one point. One triangle is enough for each of them.
shader   Zelk/UI/Sparkles
vector   _UIEffectRect
vector   _UIEffectParams          = 0 1 0 1
number   _Triangle                = 1
texture  _Zelk_UIEffectFactorTex  = white
keyword  ZELK_SCREEN_UI_EFFECT
queue    transparent
include  particles.glsl

cull     off
depth    less-equal
blend    add premultiplied
vertex
void main() {
    float height = _UIEffectRect.w - _UIEffectRect.y;
    float age = fract(_UIEffectParams.x * 0.8 + Chance(1.0)), angle = Chance(2.0) * 6.2832;
    float reach = (0.12 + 0.3 * Chance(3.0)) * height * (1.0 - (1.0 - age) * (1.0 - age));
    vec2 way = vec2(cos(angle), sin(angle)) * reach - vec2(0.0, 40.0 * age * age);
    float size = (26.0 + 40.0 * Chance(4.0)) * sin(3.14159 * sqrt(age));
    Show(way, (Uv0.xy * 2.0 - vec2(1.0, 1.34)) * size * 2.0, vec4(1.0, 0.82 + 0.18 * Chance(5.0), 0.45, 1.0));
}
fragment
out vec4 result;
void main() {
    // Four rays, in the middle of the triangle.
    vec2 from = abs((place - vec2(0.0, 0.34)) * 2.0);
    float star = max(0.0, 1.0 - sqrt(from.x) - sqrt(from.y));
    result = colour * (colour.a * clamp(star * 3.0, 0.0, 1.0));
}
