# The edges of the UI are wet with ink.
shader   Zelk/UI/MixScreenInk
texture  _MainTex = clear

blend    max
fragment
void main() { result = vec4(texture(_MainTex, uv).r * 0.85); }
