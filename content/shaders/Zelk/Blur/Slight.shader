# A slight blur in a single step, the same for pictures of every size: reaches 0.5 % of the height.
shader   Zelk/Blur/Slight
texture  _MainTex

fragment
void main() {
    vec2 aside = 0.0026 * vec2(TargetSize.y / TargetSize.x, 1.0), other = vec2(aside.x, -aside.y);
    result = 0.25 * (texture(_MainTex, uv + aside) + texture(_MainTex, uv - aside) +
                     texture(_MainTex, uv + other) + texture(_MainTex, uv - other));
}
