# Shows where the next parts go, like a drawing on the model: a thin rim, and lines where their surfaces meet. While the
# player has a hint, they are filled with light.
shader   Puzzle/PartsHint
texture  _MainTex   = clear    # The shapes, blurred.
texture  _TargetTex = clear    # The same, sharp: see Puzzle/PartsShape.
colour   _Color     = #FFD54A

blend    alpha
channels rgb
fragment
uniform float _PartsBlurHint;
float Bend(vec3 here, vec2 aside) {
    vec4 there = texture(_TargetTex, uv + aside);
    return there.a * length(here - there.rgb);
}
void main() {
    vec4 shape = texture(_TargetTex, uv);
    vec2 texel = 1.0 / vec2(textureSize(_TargetTex, 0));
    float rim = clamp(3.0 * texture(_MainTex, uv).a, 0.0, 1.0) * (1.0 - shape.a);
    float line = shape.a * smoothstep(0.25, 0.6, max(Bend(shape.rgb, vec2(texel.x, 0.0)), Bend(shape.rgb, vec2(0.0, texel.y))));
    result = vec4(_Color.rgb, max(rim, line) * (0.45 + 0.55 * _PartsBlurHint) + 0.35 * shape.a * (1.0 - line) * _PartsBlurHint);
}
