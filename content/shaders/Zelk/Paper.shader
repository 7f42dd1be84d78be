# Flat things that are cut out along their picture: paper figures, flags, leaves. Both sides are lit like toys.
shader   Zelk/Paper
texture  _MainTex = white
colour   _Color   = #FFFFFF
number   _AlphaCut = 0.5    # What is more transparent is a hole.
queue    cutout
include  light.glsl

cull     off
vertex
out vec2 uv;
out vec3 dark, lit, shadowAt;
void main() {
    vec4 at = ObjectToWorld * vec4(Position, 1.0);
    vec3 normal = WorldNormal();
    if (dot(normal, CameraPosition - at.xyz) < 0.0) normal = -normal;
    Light(at.xyz, normal, Colour * _Color, Surface.xyz, dark, lit, shadowAt);
    uv = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * at;
}
fragment
in vec2 uv;
in vec3 dark, lit, shadowAt;
out vec4 result;
void main() {
    vec4 paint = texture(_MainTex, uv);
    if (paint.a < _AlphaCut) discard;
    result = vec4(paint.rgb * (dark + lit * Sunlight(shadowAt)), 1.0);
}

pass shadow
cull     off
channels none
offset   0 2
vertex
out vec2 uv;
void main() {
    uv = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec2 uv;
void main() { if (texture(_MainTex, uv).a < _AlphaCut) discard; }
