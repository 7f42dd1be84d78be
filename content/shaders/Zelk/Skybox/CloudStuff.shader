# What clouds are made of, as a texture that repeats: heaps in red, soft shapes in green, ragged ones in
# blue.
shader   Zelk/Skybox/CloudStuff

fragment
vec2 Hash(vec2 cell, float period) {
    cell = mod(cell, period);
    return fract(sin(vec2(dot(cell, vec2(127.1, 311.7)), dot(cell, vec2(269.5, 183.3)))) * 43758.5453);
}

float Soft(vec2 at, float period) {
    vec2 cell = floor(at), share = at - cell;
    share = share * share * share * (share * (share * 6.0 - 15.0) + 10.0);
    float low = mix(Hash(cell, period).x, Hash(cell + vec2(1.0, 0.0), period).x, share.x);
    float high = mix(Hash(cell + vec2(0.0, 1.0), period).x, Hash(cell + 1.0, period).x, share.x);
    return mix(low, high, share.y);
}

// Round lumps, side by side.
float Lumps(vec2 at, float period) {
    vec2 cell = floor(at);
    float nearest = 1.0;
    for (int y = -1; y <= 1; y++)
        for (int x = -1; x <= 1; x++) {
            vec2 other = cell + vec2(x, y), way = other + Hash(other, period) - at;
            nearest = min(nearest, dot(way, way));
        }
    return 1.0 - nearest;
}

void main() {
    result = vec4(0.0);
    float weight = 0.5, period = 4.0;
    for (int i = 0; i < 6; i++) {
        result.r += weight * Lumps(uv * period, period);
        result.g += weight * Soft(uv * period, period);
        result.b += weight * (1.0 - abs(2.0 * Soft(uv * period + 0.5, period) - 1.0));
        weight *= 0.5;
        period *= 2.0;
    }
    // Nearly from 0 to 1.
    result = (result - vec4(0.5, 0.15, 0.25, 0.0)) / vec4(0.46, 0.65, 0.65, 1.0);
    result.a = 1.0;
}
