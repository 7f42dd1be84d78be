# Where the clouds of a flat sky are, for one channel: see clouds.glsl.
shader   Zelk/Sky2D/Cloud
keyword  ZELK_SKY2D_CLOUD_RADIATUS
keyword  ZELK_SKY2D_CLOUD_CIRCLE
keyword  ZELK_SKY2D_CLOUD_CUMULUS
keyword  ZELK_SKY2D_CLOUD_CUMULONIMBUS
keyword  ZELK_SKY2D_CLOUD_TEST
include  sky.glsl
include  flatsky.glsl
include  clouds.glsl

fragment
void main() {
    vec2 at = SkyPlace(uv);
    // A sea mirrors them.
    at.y = abs(at.y);
    vec2 ceiling = vec2(at.x, 3.0) / (at.y + 0.3), ring = vec2(length(at) / 25.0, atan(at.y, at.x) / 3.14159);
    result = vec4(Clouds(at / 25.0, ceiling, ring));
}
