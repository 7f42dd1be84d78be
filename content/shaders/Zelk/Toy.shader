# Everything in the toy world: houses, trains, trees, ground.
shader   Zelk/Toy
texture  _MainTex = white
colour   _Color   = #FFFFFF
include  light.glsl

vertex
out vec2 uv;
out vec3 dark, lit, shadowAt;
void main() {
    vec4 at = ObjectToWorld * vec4(Position, 1.0);
    Light(at.xyz, WorldNormal(), Colour * _Color, Surface.xyz, dark, lit, shadowAt);
    uv = Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy;
    gl_Position = ViewProjection * at;
}
fragment
in vec2 uv;
in vec3 dark, lit, shadowAt;
out vec4 result;
void main() { result = vec4(texture(_MainTex, uv).rgb * (dark + lit * Sunlight(shadowAt)), 1.0); }
