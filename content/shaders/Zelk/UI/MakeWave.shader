# How steep the waves are, to the right in red and upwards in green, with their height.
shader   Zelk/UI/MakeWave
texture  _MainTex = clear

fragment
float Height(float x, float y) { return texture(_MainTex, uv + vec2(x, y) * 2.0 * TargetSize.zw).r; }
void main() {
    vec2 slope = vec2(Height(1.0, 0.0) - Height(-1.0, 0.0), Height(0.0, 1.0) - Height(0.0, -1.0));
    result = vec4(clamp(slope * 2.0, -0.5, 0.5) + 0.5, clamp(abs(Height(0.0, 0.0)), 0.0, 1.0), clamp(length(slope) * 4.0, 0.0, 1.0));
}
