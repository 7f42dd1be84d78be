# Copies a picture upside down.
shader   Zelk/InvertBlit
texture  _MainTex

fragment
void main() { result = texture(_MainTex, vec2(uv.x, 1.0 - uv.y)); }
