# Where the clouds around the viewer are, for one channel: see clouds.glsl.
shader   Zelk/Skybox/Sunset/Cloud
keyword  ZELK_SKY2D_CLOUD_RADIATUS
keyword  ZELK_SKY2D_CLOUD_CIRCLE
keyword  ZELK_SKY2D_CLOUD_CUMULUS
keyword  ZELK_SKY2D_CLOUD_CUMULONIMBUS
keyword  ZELK_SKY2D_CLOUD_TEST
include  sky.glsl
include  roundsky.glsl
include  clouds.glsl

fragment
void main() {
    vec3 way = Direction(uv);
    float seen = HasSea() ? 1.0 : smoothstep(-0.01, 0.02, way.y);
    way.y = abs(way.y);
    vec2 panorama = vec2(atan(way.x, way.z), asin(min(way.y, 1.0))) / 6.28319;
    vec2 ceiling = 3.0 * way.xz / (way.y + 0.15);
    vec2 ring = vec2(acos(clamp(way.z, -1.0, 1.0)) / 6.28319, atan(way.y, way.x) / 3.14159);
    // Heaps would crowd right above.
    seen *= smoothstep(0.97, 0.85, way.y);
    result = vec4(Clouds(panorama, ceiling, ring) * seen);
}
