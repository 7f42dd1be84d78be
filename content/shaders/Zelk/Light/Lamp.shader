# The disc of light below a lamp, drawn into the lamp map from above. The mesh is a square from -1 to 1 in x and z,
# its matrix puts it below the lamp and makes it as large as the light reaches.
shader   Zelk/Light/Lamp
colour   _Color = #FFA852    # Linear.

cull     off
depth    off
blend    add
vertex
out vec2 place;
void main() {
    place = Position.xz;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec2 place;
out vec4 result;
void main() {
    float near = max(1.0 - dot(place, place), 0.0);
    result = vec4(_Color.rgb * near * near, 0.0);
}
