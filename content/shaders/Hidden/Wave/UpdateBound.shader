# Water goes on moving between walls, where it stands still.
shader   Hidden/Wave/UpdateBound
texture  _MainTex  = clear
texture  _BoundTex = clear
include  wave.glsl

fragment
void main() { result = vec4(Moved(uv) * (1.0 - texture(_BoundTex, uv).r), 0.0, 0.0); }
