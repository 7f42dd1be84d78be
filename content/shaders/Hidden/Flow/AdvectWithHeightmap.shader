# The liquid carries itself along, and flows down from hills.
shader   Hidden/Flow/AdvectWithHeightmap
texture  _AffectedHeightmapTex = clear
include  texels.glsl
include  flow.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    vec2 rise = vec2(texture(_AffectedHeightmapTex, uv + texel.xz).r - texture(_AffectedHeightmapTex, uv - texel.xz).r,
                     texture(_AffectedHeightmapTex, uv + texel.zy).r - texture(_AffectedHeightmapTex, uv - texel.zy).r);
    result = vec4(Advected(uv) - 0.5 * rise, 0.0, 1.0);
}
