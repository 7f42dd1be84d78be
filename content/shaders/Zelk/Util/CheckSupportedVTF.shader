# Never drawn: whoever finds it supported knows that vertices may read textures.
shader   Zelk/Util/CheckSupportedVTF
texture  _MainTex

vertex
void main() { gl_Position = vec4(Position + textureLod(_MainTex, Uv0.xy, 0.0).rgb, 1.0); }
fragment
out vec4 result;
void main() { result = vec4(1.0); }
