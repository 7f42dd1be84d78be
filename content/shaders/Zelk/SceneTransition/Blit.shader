# Shows a transition on its canvas.
shader   Zelk/SceneTransition/Blit
texture  _MainTex
queue    transparent

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
out vec4 colour;
out vec2 place;
void main() {
    colour = Colour;
    place = Uv0.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
out vec4 result;
void main() { result = texture(_MainTex, place) * colour; }
