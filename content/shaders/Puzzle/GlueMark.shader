# The ring where two parts are glued together, like one that is printed on wood. Both of its edges lie on the unit circle;
# Uv1 has how wide the ring is, and 1 for the outer edge.
shader   Puzzle/GlueMark

cull     off
depth    less-equal
offset   -1 -1
blend    alpha
vertex
out vec4 colour;
void main() {
    vec4 at = ObjectToWorld * vec4(Position * mix(1.0 - Uv1.x, 1.0, Uv1.y), 1.0);
    colour = Colour;
    gl_Position = ViewProjection * at;
}
fragment
in vec4 colour;
out vec4 result;
void main() { result = colour; }
