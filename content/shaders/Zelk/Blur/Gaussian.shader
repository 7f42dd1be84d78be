# One half of a soft blur: nine samples along one axis. Draw it once for each axis.
shader   Zelk/Blur/Gaussian
texture  _MainTex
vector   _BlurScale    # Scale along the axis, the other 0; then both negated.

fragment
void main() {
    // At scale 1 the blur reaches 2 % of the shorter side.
    vec2 hop = _BlurScale.xy / 200.0;
    vec4 sum = texture(_MainTex, uv) * 0.2270;
    float weights[4] = float[](0.1946, 0.1216, 0.0541, 0.0162);
    for (int i = 0; i < 4; i++) {
        vec2 offset = hop * float(i + 1);
        sum += (texture(_MainTex, uv + offset) + texture(_MainTex, uv - offset)) * weights[i];
    }
    result = sum;
}
