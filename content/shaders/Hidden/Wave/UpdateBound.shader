# Waves run on, and come back from walls.
shader   Hidden/Wave/UpdateBound
texture  _MainTex = clear
texture  _BoundTex = clear
include  texels.glsl
include  wave.glsl

fragment
bool IsWall(vec2 at) { return texture(_BoundTex, at).r > 0.5; }
float Height(int x, int y) {
    bool isWall = IsWall(uv + vec2(x, y) * _TargetSize.xy);
    return Texel(_MainTex, uv, isWall ? 0 : x, isWall ? 0 : y).x;
}

void main() {
    vec2 next = Next(Texel(_MainTex, uv, 0, 0), vec4(Height(-1, 0), Height(1, 0), Height(0, -1), Height(0, 1)));
    result = vec4(IsWall(uv) ? vec2(0.0) : next, 0.0, 1.0);
}
