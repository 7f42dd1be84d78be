# The shadow of the UI, out of its blurred shape.
shader   Zelk/UI/MakeShadow
texture  _MainTex = clear
colour   _Color   = #2A1D16

fragment
void main() { result = vec4(_Color.rgb, 0.55 * smoothstep(0.0, 1.0, texture(_MainTex, uv).r)); }
