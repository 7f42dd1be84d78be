// Where clouds are, for each kind. The result is 0 in the clear sky, a half at the edge of a cloud, and more inside. So it
// can be drawn small, and Edge makes a sharp outline of it.

float Density(float above) {
    return above > 0.0 ? 0.5 + 0.5 * above / (above + 0.5) : max(0.5 + above, 0.0);
}

// Bands on a plane above the viewer, which the horizon brings together.
float Radiatus(vec2 at) {
    at += 0.25 * _CloudParams.xy + 7.0 * _CloudParams.w;
    float bands = texture(_CloudStuff, vec2(0.23, 0.015) * at).g;
    float wisps = texture(_CloudStuff, vec2(0.5, 0.07) * at).b;
    return Density(0.5 * (0.67 * bands + 0.33 * wisps - mix(1.05, 0.05, _CloudParams.z)));
}

// Rings around a point of the horizon: how far it is, as a share of the way round the viewer, and the share of half a
// turn around it.
float Circle(vec2 ring) {
    vec2 at = vec2(60.0, 8.0) * ring + _CloudParams.w;
    float waves = 0.5 + 0.5 * cos(6.2832 * at.x - 0.5 * _CloudParams.x);
    float puffs = texture(_CloudStuff, 0.5 * at + 0.02 * _CloudParams.xy).r;
    float gaps = texture(_CloudStuff, vec2(0.06, 0.12) * at + 0.01 * _CloudParams.xy).g;
    float density = 0.8 * (0.2 * waves + 0.3 * puffs + 0.5 * gaps - mix(1.05, 0.0, _CloudParams.z));
    return Density(density - 0.4 * smoothstep(0.035, 0.01, ring.x));
}

// A row of heaps: `at` is measured in heaps, from the feet of the row. Towers are several heaps tall.
float Heaps(vec2 at, float tall, float amount, float seed) {
    float lumps = texture(_CloudStuff, 0.375 * at + seed).r - 0.5;
    float hills = texture(_CloudStuff, vec2(0.125 * at.x + 0.08 * lumps / tall, seed)).g;
    hills = 2.9 * (hills - 1.15 + 1.4 * amount);
    float body = hills - max(at.y / tall, 0.3 * lumps - 7.0 * at.y);
    // Where a tower is high its top spreads out.
    if (tall > 1.0) body = max(body, hills - 0.85 - 2.5 * abs(at.y - 1.1 * tall));
    return 0.5 * body + 0.32 * lumps / sqrt(tall);
}

// These stand on a strip around the viewer: 0 to 1 around, and up in the same length.

float Cumulus(vec2 at) {
    // Three rows, from the horizon to above the viewer.
    const vec3 rows[3] = vec3[](vec3(0.006, 72.0, 0.37), vec3(0.034, 40.0, 0.74), vec3(0.066, 32.0, 1.11));
    float density = -1.0;
    for (int i = 0; i < 3; i++) {
        vec2 inRow = (at - vec2(0.0, rows[i].x)) * rows[i].y + vec2(0.5 * _CloudParams.x, 0.0);
        density = max(density, Heaps(inRow, 1.0, _CloudParams.z, _CloudParams.w + rows[i].z));
    }
    return Density(density);
}

float Cumulonimbus(vec2 at) {
    // Towers, and small heaps before them.
    at.y -= 0.004;
    vec2 high = 24.0 * at + vec2(0.3 * _CloudParams.x, 0.0), low = 88.0 * at + vec2(0.8 * _CloudParams.x, 0.0);
    return Density(max(Heaps(high, 1.7, 1.25 * _CloudParams.z, _CloudParams.w),
                       Heaps(low, 1.0, _CloudParams.z, _CloudParams.w + 0.4)));
}

float Chessboard(vec2 at) {
    vec2 field = floor(64.0 * at);
    return mod(field.x + field.y, 2.0);
}
