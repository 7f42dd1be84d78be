# Waves run on.
shader   Hidden/Wave/Update
texture  _MainTex = clear
include  texels.glsl
include  wave.glsl

fragment
float Height(int x, int y) { return Texel(_MainTex, uv, x, y).x; }
void main() {
    result = vec4(Next(Texel(_MainTex, uv, 0, 0), vec4(Height(-1, 0), Height(1, 0), Height(0, -1), Height(0, 1))), 0.0, 1.0);
}
