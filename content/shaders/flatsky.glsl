// The place in a flat sky at a place in the picture: 0 is the middle of the horizon.
vec2 SkyPlace(vec2 uv) {
    float aspect = TargetSize.x / TargetSize.y;
    return 2.0 * _SkyParams.z * vec2((uv.x - 0.5) * max(aspect, 1.0), (uv.y - _SkyParams.x) * max(1.0 / aspect, 1.0));
}
