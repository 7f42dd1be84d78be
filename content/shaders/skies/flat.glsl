// The place in a flat sky at a place in the picture: 0 is the middle of the horizon.
vec2 SkyPlace(vec2 uv) {
    float aspect = TargetSize.x / TargetSize.y;
    return 2.0 * _SkyParams.z * vec2((uv.x - 0.5) * max(aspect, 1.0), (uv.y - _SkyParams.x) * max(1.0 / aspect, 1.0));
}

// Where clouds.glsl looks. A sea mirrors them.
vec2 Upward(vec2 uv) {
    vec2 at = SkyPlace(uv);
    return vec2(at.x, abs(at.y));
}
vec2 Panorama(vec2 uv) { return Upward(uv) / 25.0; }
vec2 Ceiling(vec2 uv) {
    vec2 at = Upward(uv);
    return vec2(at.x, 3.0) / (at.y + 0.3);
}
vec2 Ring(vec2 uv) {
    vec2 at = Upward(uv);
    return vec2(length(at) / 25.0, atan(at.y, at.x) / 3.14159);
}
float Seen(vec2 uv) { return 1.0; }
