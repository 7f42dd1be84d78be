# Turns a picture upright that has its top row first.
shader   Zelk/Util/CopyRGBUVStartsAtTop
texture  _MainTex

fragment
void main() { result = vec4(texture(_MainTex, vec2(uv.x, 1.0 - uv.y)).rgb, 1.0); }
