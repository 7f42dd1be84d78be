// The direction in which one looks at a place in the picture. Where a sea lies below the horizon, that is a line across
// the picture, however the camera is turned.
uniform mat4 _Zelk_CameraToWorld, _Zelk_WorldToCamera;

bool HasSea() { return _SkyParams.x > 0.5; }

vec3 Direction(vec2 uv) {
    vec2 place = 2.0 * uv - 1.0;
    // An orthographic camera sees the sky with a wide view.
    bool isFlat = Projection[3].w > 0.5;
    vec2 wide = isFlat ? vec2(0.6 * TargetSize.x / TargetSize.y, 0.6) : 1.0 / vec2(Projection[0].x, Projection[1].y);
    if (HasSea()) return normalize(vec3(place.x * wide.x, 2.0 * (uv.y - _SkyParams.y) * wide.y, 1.0));
    if (!isFlat) place -= Projection[2].xy;
    return normalize(mat3(_Zelk_CameraToWorld) * vec3(place * wide, 1.0));
}

// The sun's height as colours.glsl counts it.
float SunHeight() { return _SunParams.y * (_SunParams.y > 0.0 ? 4.0 : 3.0); }

// Where clouds.glsl looks. A sea mirrors them.
vec3 Upward(vec2 uv) {
    vec3 way = Direction(uv);
    return vec3(way.x, abs(way.y), way.z);
}
vec2 Panorama(vec2 uv) {
    vec3 way = Upward(uv);
    return vec2(atan(way.x, way.z), asin(min(way.y, 1.0))) / 6.28319;
}
vec2 Ceiling(vec2 uv) {
    vec3 way = Upward(uv);
    return 3.0 * way.xz / (way.y + 0.15);
}
vec2 Ring(vec2 uv) {
    vec3 way = Upward(uv);
    return vec2(acos(clamp(way.z, -1.0, 1.0)) / 6.28319, atan(way.y, way.x) / 3.14159);
}
// Not below the horizon, unless it is a sea, nor right above, where heaps would crowd.
float Seen(vec2 uv) {
    float up = Direction(uv).y;
    return (HasSea() ? 1.0 : smoothstep(-0.01, 0.02, up)) * smoothstep(0.97, 0.85, abs(up));
}
