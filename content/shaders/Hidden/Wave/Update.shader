# Water goes on moving.
shader   Hidden/Wave/Update
texture  _MainTex = clear
include  wave.glsl

fragment
void main() { result = vec4(Moved(uv), 0.0, 0.0); }
