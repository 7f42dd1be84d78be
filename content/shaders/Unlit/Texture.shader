# A texture as it is, over whatever stands there.
shader   Unlit/Texture
texture  _MainTex = white
queue    overlay

cull     off
depth    off
vertex
out vec2 uv;
void main() {
    uv = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec2 uv;
out vec4 result;
void main() { result = vec4(texture(_MainTex, uv).rgb, 1.0); }
