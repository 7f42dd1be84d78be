# The colours of the clouds around the viewer, as the sun shines on them.
shader   Zelk/Skybox/Sunset/CloudShadow
texture  _CloudTex = black
include  skies/colours.glsl
include  skies/round.glsl

fragment
void main() {
    vec3 way = Direction(uv);
    mat3 toView = HasSea() ? mat3(1.0) : mat3(_Zelk_WorldToCamera);
    vec3 here = toView * way, there = toView * (way + 0.05 * _SunParams.xyz);
    vec2 toward = normalize(there.xy / there.z - here.xy / here.z + 0.0001) * vec2(TargetSize.y / TargetSize.x, 1.0);
    result = vec4(CloudColour(SunHeight(), LightOnClouds(_CloudTex, uv, toward)), 1.0);
}
