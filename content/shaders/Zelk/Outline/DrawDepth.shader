# The silhouette of what is opaque, in white.
shader   Zelk/Outline/DrawDepth
texture  _BaseTex    # The object's own picture, for its holes.
vector   _Grow       # How many times as large as it is, around that point of the world.

depth    less write
vertex
out vec2 uv;
void main() {
    uv = Uv0.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
    vec4 middle = ViewProjection * vec4(_Grow.xyz, 1.0);
    if (_Grow.w > 1.0) gl_Position.xy = mix(middle.xy / middle.w * gl_Position.w, gl_Position.xy, _Grow.w);
}
fragment
in vec2 uv;
out vec4 result;
void main() {
    if (texture(_BaseTex, uv).a < 0.5) discard;
    result = vec4(1.0);
}
