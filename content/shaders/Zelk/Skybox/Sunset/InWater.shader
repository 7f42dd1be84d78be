# A calm sea below the horizon, over a sky that is mirrored there.
shader   Zelk/Skybox/Sunset/InWater
texture  _BGTex = white
texture  _CloudTex = black
texture  _CloudShadowTex = white
keyword  NIGHT
include  skies/colours.glsl
include  skies/night.glsl
include  skies/round.glsl

blend    alpha keep
fragment
void main() {
    vec3 way = Direction(uv), sun = _SunParams.xyz;
    float height = SunHeight(), depth = -4.0 * way.y, waves = Waves(4.0 * way.x, max(depth, 0.0));
    vec2 from = uv + waves * vec2(0.012, 0.03) * smoothstep(0.0, 0.5, depth);
    way.y = 0.25 * (depth - 0.5 * waves);
    vec3 colour = WithSun(texture(_BGTex, from).rgb, distance(way, sun) / 0.07, height);
    float density = texture(_CloudTex, from).r;
    vec3 clouds = NIGHT ? CloudColour(height, Moonlight(density)) : texture(_CloudShadowTex, from).rgb;
    colour = mix(colour, clouds, Edge(density));
    float aside = sun.z > 0.0 ? 4.0 * (way.x / way.z - sun.x / sun.z) : 20.0;
    result = vec4(InSea(colour, waves, aside, depth, height), step(0.0, depth));
}
