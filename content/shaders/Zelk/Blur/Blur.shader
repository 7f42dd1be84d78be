# A slight blur in a single step: the nine pixels around each one, the middle ones most.
shader   Zelk/Blur/Blur
texture  _MainTex

fragment
void main() {
    vec2 pixel = 1.0 / vec2(textureSize(_MainTex, 0));
    vec4 sum = vec4(0.0);
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++)
            sum += texture(_MainTex, uv + vec2(x, y) * pixel) * float((2 - abs(x)) * (2 - abs(y)));
    result = sum / 16.0;
}
