# Waves run on.
shader   Hidden/Wave/Update
texture  _MainTex = clear
include  wave.glsl

fragment
void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    result = vec4(Next(texture(_MainTex, uv).xy, vec4(texture(_MainTex, uv - texel.xz).x, texture(_MainTex, uv + texel.xz).x,
                                                      texture(_MainTex, uv - texel.zy).x, texture(_MainTex, uv + texel.zy).x)),
                  0.0, 1.0);
}
