# Waves run on, and come back from walls.
shader   Hidden/Wave/UpdateBound
texture  _MainTex = clear
texture  _BoundTex = clear
include  wave.glsl

fragment
bool IsWall(vec2 at) { return texture(_BoundTex, at).r > 0.5; }
float Height(vec2 at) { return texture(_MainTex, IsWall(at) ? uv : at).x; }

void main() {
    vec3 texel = vec3(_TargetSize.xy, 0.0);
    vec2 next = Next(texture(_MainTex, uv).xy,
                     vec4(Height(uv - texel.xz), Height(uv + texel.xz), Height(uv - texel.zy), Height(uv + texel.zy)));
    result = vec4(IsWall(uv) ? vec2(0.0) : next, 0.0, 1.0);
}
