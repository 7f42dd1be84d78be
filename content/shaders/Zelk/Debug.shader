# Lines that show where things are. Pass 0 is hidden behind the scene, pass 1 is not.
shader   Zelk/Debug
queue    overlay

depth    less-equal
vertex
out vec4 colour;
void main() {
    gl_Position = ViewProjection * vec4(Position, 1.0);
    colour = Colour;
}
fragment
in vec4 colour;
out vec4 result;
void main() { result = colour; }

pass
depth    off
vertex
out vec4 colour;
void main() {
    gl_Position = ViewProjection * vec4(Position, 1.0);
    colour = Colour;
}
fragment
in vec4 colour;
out vec4 result;
void main() { result = colour; }
