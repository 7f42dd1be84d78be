# One half of a soft blur, along one axis. Draw it once for each axis.
shader   Zelk/Blur/Gaussian
texture  _MainTex
vector   _BlurScale    # Scale along the axis, the other 0; then both negated.

fragment
// Of a pixel at this distance, in shares of the reach.
float Weight(float place) { return exp(-2.5 * place * place); }

void main() {
    // At scale 1 the blur reaches 2 % of the shorter side.
    float reach = clamp(length(_BlurScale.xy * TargetSize.xy) / 50.0, 0.01, 60.0);
    vec2 pixel = step(0.0001, abs(_BlurScale.xy)) * TargetSize.zw;

    vec4 sum = texture(_MainTex, uv);
    float weights = 1.0;
    for (float i = 1.0; i <= reach; i += 2.0) {
        // One sample between two pixels gives both, with their weights.
        float near = Weight(i / reach), far = Weight((i + 1.0) / reach), both = near + far;
        vec2 offset = pixel * (i + far / both);
        sum += (texture(_MainTex, uv + offset) + texture(_MainTex, uv - offset)) * both;
        weights += 2.0 * both;
    }
    result = sum / weights;
}
