# A plain copy, alpha included.
shader   Zelk/Util/CopyRGBA
texture  _MainTex

fragment
void main() { result = texture(_MainTex, uv); }
