# A colour over everything that lies below, such as the cover behind dialogs. What it covers no longer counts as UI: the
# frame's alpha, which tells that, becomes 0.
shader   Zelk/UI/ColorZeroAlpha
queue    transparent

cull     off
depth    less-equal
blend    alpha clear
vertex
out vec4 colour;
void main() {
    colour = Colour;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
out vec4 result;
void main() { result = colour; }
