# The silhouettes of the next parts. Their colours tell which way a surface looks, for Puzzle/PartsHint.
shader   Puzzle/PartsShape

depth    less write
vertex
out vec3 way;
void main() {
    way = WorldNormal();
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec3 way;
out vec4 result;
void main() { result = vec4(0.5 + 0.5 * way, 1.0); }
