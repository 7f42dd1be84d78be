# A finished sky, where nothing is before it.
shader   Zelk/Skybox/Sunset/Blit
texture  _MainTex

depth    less-equal
fragment
void main() { result = vec4(texture(_MainTex, uv).rgb, 1.0); }
