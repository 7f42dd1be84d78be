# How much the surface falls to the right and up.
shader   Hidden/Wave/MakeNormal
texture  _MainTex = clear
texture  _BoundTex = clear
include  wave.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    vec2 fall = vec2(texture(_MainTex, uv - texel.xz).x - texture(_MainTex, uv + texel.xz).x,
                     texture(_MainTex, uv - texel.zy).x - texture(_MainTex, uv + texel.zy).x);
    result = vec4(texture(_BoundTex, uv).r > 0.5 ? vec2(0.0) : 8.0 * fall, 0.0, 1.0);
}
