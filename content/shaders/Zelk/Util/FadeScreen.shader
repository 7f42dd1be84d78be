# Lays a picture over what is there.
shader   Zelk/Util/FadeScreen
texture  _MainTex
colour   _Color    # Alpha is how much it covers.

blend    alpha
channels rgb
fragment
void main() { result = vec4(texture(_MainTex, uv).rgb * _Color.rgb, clamp(_Color.a, 0.0, 1.0)); }
