# What cannot be taken yet, as a dark shape with a little light from above.
shader   Puzzle/Silhouette
colour   _Color = #4A3B4E

vertex
out vec3 colour;
void main() {
    colour = _Color.rgb * (1.0 + 0.28 * WorldNormal().y);
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec3 colour;
out vec4 result;
void main() { result = vec4(colour, 1.0); }
