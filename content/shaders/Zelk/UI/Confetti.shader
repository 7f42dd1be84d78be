# Paper in the colours of the palette is thrown up and falls down, again and again.
shader   Zelk/UI/Confetti
vector   _UIEffectRect
vector   _UIEffectParams          = 0 1 0 1
texture  _Zelk_ColorPalette       = white
texture  _Zelk_UIEffectFactorTex  = white
keyword  ZELK_SCREEN_UI_EFFECT
queue    transparent
include  particles.glsl

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
void main() {
    float height = _UIEffectRect.w - _UIEffectRect.y;
    float age = fract(_UIEffectParams.x * 0.45 + Chance(1.0)), seconds = age / 0.45;
    vec2 push = vec2(Chance(2.0) * 2.0 - 1.0, 0.9 + 0.7 * Chance(3.0)) * vec2(0.55, 0.8) * height;
    // The air slows the paper down, and it sways.
    float slowed = (1.0 - exp(-2.2 * seconds)) / 2.2;
    vec2 way = push * slowed * 1.7 - vec2(0.0, 0.34 * height * seconds * seconds * 0.8);
    way.x += sin(seconds * 5.0 + Chance(4.0) * 6.3) * 14.0 * seconds;
    float turn = Chance(5.0) * 6.3 + seconds * (Chance(6.0) * 8.0 - 4.0);
    vec2 corner = (Uv0.xy * 2.0 - 1.0) * vec2(9.0, 14.0) * vec2(1.0, cos(seconds * 9.0 + Chance(7.0) * 6.3));
    vec2 shape = vec2(corner.x * cos(turn) - corner.y * sin(turn), corner.x * sin(turn) + corner.y * cos(turn));
    vec4 paper = texelFetch(_Zelk_ColorPalette, ivec2(int(Chance(8.0) * 4.0) % textureSize(_Zelk_ColorPalette, 0).x, 0), 0);
    paper.a *= smoothstep(0.0, 0.03, age) * (1.0 - smoothstep(0.8, 1.0, age));
    Show(way, shape, paper);
}
fragment
out vec4 result;
void main() { result = colour; }
