// Where clouds are, for the keyword of their kind. `panorama` is a place on a strip around the viewer: 0 to 1 around,
// and up in the same length. `ceiling` is one on a plane above, `ring` the distance from a point of the horizon, in the
// length of the strip, and the share of half a turn around it.
//
// The result is 0 in the clear sky, a half at the edge of a cloud, and more inside. So it can be drawn small, and
// Edge makes a sharp outline of it.
// A row of heaps: `at` is measured in heaps, from the feet of the row. Towers are several heaps tall.
float Heaps(vec2 at, float tall, float amount, float seed) {
    float lumps = texture(_CloudStuff, 0.375 * at + seed).r - 0.5;
    float hills = texture(_CloudStuff, vec2(0.125 * at.x + 0.08 * lumps / tall, seed)).g;
    hills = 2.9 * (hills - 1.15 + 1.4 * amount);
    float body = hills - max(at.y / tall, 0.3 * lumps - 7.0 * at.y);
    // Where a tower is high its top spreads out.
    if (tall > 1.0) body = max(body, hills - 0.85 - 2.5 * abs(at.y - 1.1 * tall));
    return body + 0.65 * lumps / sqrt(tall);
}

float Clouds(vec2 panorama, vec2 ceiling, vec2 ring) {
    float amount = _CloudParams.z, seed = _CloudParams.w, density = -1.0;
    vec2 wind = _CloudParams.xy;
    if (ZELK_SKY2D_CLOUD_RADIATUS) {
        vec2 at = ceiling + 0.25 * wind + 7.0 * seed;
        float bands = texture(_CloudStuff, vec2(0.23, 0.015) * at).g;
        float wisps = texture(_CloudStuff, vec2(0.5, 0.07) * at).b;
        density = 0.5 * (0.67 * bands + 0.33 * wisps - mix(1.05, 0.05, amount));
    } else if (ZELK_SKY2D_CLOUD_CIRCLE) {
        vec2 at = vec2(60.0 * ring.x, 8.0 * ring.y) + seed;
        float waves = 0.5 + 0.5 * cos(6.2832 * at.x - 0.5 * wind.x);
        float puffs = texture(_CloudStuff, 0.5 * at + 0.02 * wind).r;
        float gaps = texture(_CloudStuff, vec2(0.06, 0.12) * at + 0.01 * wind).g;
        density = 0.8 * (0.2 * waves + 0.3 * puffs + 0.5 * gaps - mix(1.05, 0.0, amount));
        density -= 0.4 * smoothstep(0.035, 0.01, ring.x);
    } else if (ZELK_SKY2D_CLOUD_CUMULUS) {
        // Four rows, from the horizon to above the viewer.
        const vec2 rows[4] = vec2[](vec2(0.004, 96.0), vec2(0.014, 56.0), vec2(0.034, 40.0), vec2(0.066, 32.0));
        for (int i = 0; i < 4; i++) {
            vec2 at = (panorama - vec2(0.0, rows[i].x)) * rows[i].y;
            at.x += 0.5 * wind.x;
            density = max(density, 0.5 * Heaps(at, 1.0, amount, seed + 0.37 * float(i)));
        }
    } else if (ZELK_SKY2D_CLOUD_CUMULONIMBUS) {
        // Towers, and small heaps before them.
        vec2 at = (panorama - vec2(0.0, 0.004)) * 24.0 + vec2(0.3 * wind.x, 0.0);
        density = 0.5 * Heaps(at, 1.7, 1.25 * amount, seed);
        vec2 low = (panorama - vec2(0.0, 0.004)) * 88.0 + vec2(0.8 * wind.x, 0.0);
        density = max(density, 0.5 * Heaps(low, 1.0, amount, seed + 0.4));
    } else if (ZELK_SKY2D_CLOUD_TEST) {
        vec2 at = floor(64.0 * panorama);
        density = mod(at.x + at.y, 2.0) - 0.5;
    }
    return density > 0.0 ? 0.5 + 0.5 * density / (density + 0.5) : max(0.5 + density, 0.0);
}
