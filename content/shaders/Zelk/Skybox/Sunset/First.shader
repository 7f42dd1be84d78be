# The colours of the sky around the viewer, without what is sharp.
shader   Zelk/Skybox/Sunset/First
keyword  ZELK_SKY_RINGS
include  skies/colours.glsl
include  skies/round.glsl

fragment
void main() {
    vec3 way = Direction(uv), sun = _SunParams.xyz;
    float height = SunHeight(), below = max(-way.y, 0.0);
    if (HasSea()) way.y = abs(way.y);
    float toward = dot(normalize(way.xz + 0.001), normalize(sun.xz + 0.001));
    vec3 colour = SkyColour(height, 1.5 * max(way.y, 0.0), 0.5 + 0.5 * toward);

    float away = acos(clamp(dot(way, sun), -1.0, 1.0)), light = Step(-0.6, 0.2, height);
    colour += light * (0.5 * exp(-5.6 * away) + 0.35 * exp(-20.0 * away)) * (1.0 - colour) *
              mix(_SunColor.rgb, vec3(1.0, 0.85, 0.6), 0.5);
    if (ZELK_SKY_RINGS)
        for (float i = 1.0; i < 4.0; i++)
            colour += 0.05 * light * smoothstep(0.025, 0.0, abs(away - 0.2 * i)) * (0.5 + 0.5 * _SunColor.rgb);
    // Haze over the land.
    if (!HasSea()) colour *= 1.0 - 0.3 * smoothstep(0.0, 0.5, below);
    result = vec4(colour + Grain(gl_FragCoord.xy), 1.0);
}
