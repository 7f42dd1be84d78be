# A tablecloth: white, or with one of two patterns.
shader   Zelk/Cloth
keyword  TEST1    # Stripes.
keyword  TEST2    # Checks.

fragment
void main() {
    vec2 thread = step(0.5, fract(uv * 9.0 + 0.25));
    float red = 0.0;
    if (TEST1) red = thread.x;
    if (TEST2) red = 0.5 * (thread.x + thread.y);
    float weave = 0.97 + 0.03 * sin(uv.x * 400.0) * sin(uv.y * 400.0);
    result = vec4(mix(vec3(1.0, 0.98, 0.92), vec3(0.85, 0.35, 0.28), red) * weave, 1.0);
}
