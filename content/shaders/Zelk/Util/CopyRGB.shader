# Copies the colours; the copy is opaque.
shader   Zelk/Util/CopyRGB
texture  _MainTex

fragment
void main() { result = vec4(texture(_MainTex, uv).rgb, 1.0); }
