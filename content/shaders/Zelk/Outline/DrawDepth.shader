# The silhouette of what is opaque, in white.
shader   Zelk/Outline/DrawDepth
texture  _BaseTex    # The object's own picture, for its holes.

depth    less write
vertex
out vec2 uv;
void main() {
    uv = Uv0.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec2 uv;
out vec4 result;
void main() {
    if (texture(_BaseTex, uv).a < 0.5) discard;
    result = vec4(1.0);
}
