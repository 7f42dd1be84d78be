# Copies one of the smaller levels.
shader   Zelk/Util/CopyRGBLod
texture  _MainTex
number   _Lod = 1

fragment
void main() { result = vec4(textureLod(_MainTex, uv, _Lod).rgb, 1.0); }
