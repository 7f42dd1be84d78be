# Draws the curve of one of the functions that shaders are made of.
shader   Zelk/Plot
keyword  LERP
keyword  SMOOTHSTEP
keyword  POW
keyword  POW32
keyword  LOG
keyword  STAIRS
keyword  SMOOTH_STAIRS
keyword  CUBIC
keyword  RAND

fragment
const float steps = 5.0;
float Value(float x) {
    if (LERP) return mix(0.2, 0.8, x);
    if (SMOOTHSTEP) return smoothstep(0.2, 0.8, x);
    if (POW) return pow(x, 2.2);
    if (POW32) return pow(x, 32.0);
    if (LOG) return 1.0 + log(max(x, 0.001)) / 5.0;
    if (STAIRS) return floor(x * steps) / (steps - 1.0);
    if (SMOOTH_STAIRS) return (floor(x * steps) + smoothstep(0.7, 1.0, fract(x * steps))) / steps;
    if (CUBIC) return x * x * x * 4.0 - x * x * 6.0 + x * 3.0;
    if (RAND) return fract(sin(floor(x * 40.0) * 127.1) * 43758.5);
    return 0.5;
}
void main() {
    // A little room around the square from 0 to 1.
    vec2 place = (uv - 0.5) * 1.16 + 0.5;
    float x = clamp(place.x, 0.0, 0.998);
    float value = Value(x), slope = (Value(x + 0.002) - value) / 0.002;
    if (abs(slope) > 100.0) slope = 0.0;    // A jump.
    float away = abs(place.y - value) / sqrt(1.0 + slope * slope);
    vec2 cell = abs(fract(place * 10.0 + 0.5) - 0.5);
    vec2 inside = step(abs(place - 0.5), vec2(0.503));
    float grid = (1.0 - smoothstep(0.02, 0.05, min(cell.x, cell.y))) * inside.x * inside.y;
    vec3 paper = mix(vec3(1.0, 0.99, 0.95), vec3(0.79, 0.85, 0.83), grid);
    result = vec4(mix(vec3(0.85, 0.35, 0.25), paper, smoothstep(0.005, 0.009, away + 1.0 - inside.x * inside.y)), 1.0);
}
