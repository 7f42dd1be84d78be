# The colours of a flat sky; in alpha, how much light falls on clouds.
shader   Zelk/Sky2D/Sunset
texture  _CloudTex = black
keyword  ZELK_SKY_RINGS
include  skies/colours.glsl
include  skies/flat.glsl

fragment
void main() {
    vec2 at = SkyPlace(uv), sun = _SunParams.xy;
    float height = sun.y * _SkyParams.y;
    float up = abs(at.y) / 3.2, away = distance(vec2(at.x, abs(at.y)), sun);
    vec3 colour = SkyColour(height, up, exp(-0.12 * away * away));

    float light = (1.0 - _SunParams.z) * (0.5 * exp(-1.4 * away) + 0.35 * exp(-5.0 * away));
    colour += light * (1.0 - colour) * mix(_SunColor.rgb, vec3(1.0, 0.85, 0.6), 0.5);
    if (ZELK_SKY_RINGS)
        for (float i = 1.0; i < 4.0; i++)
            colour += 0.05 * (1.0 - _SunParams.z) * smoothstep(0.1, 0.0, abs(away - 0.8 * i)) * (0.5 + 0.5 * _SunColor.rgb);

    vec2 way = normalize(vec2(sun.x - at.x, sun.y - abs(at.y)) + 0.001);
    way *= vec2(TargetSize.y / TargetSize.x, sign(at.y + 0.001));
    result = vec4(colour + Grain(gl_FragCoord.xy), LightOnClouds(_CloudTex, uv, way));
}
