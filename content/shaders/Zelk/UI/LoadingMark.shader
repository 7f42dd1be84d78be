# Says that something is on its way: a ring of dots that swell one after the other, in the middle of a square.
shader   Zelk/UI/LoadingMark
queue    transparent

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
out vec4 colour;
out vec2 place;
void main() {
    colour = Colour;
    place = Uv0.xy * 2.0 - 1.0;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
uniform vec4 _Zelk_RealTime;
in vec4 colour;
in vec2 place;
out vec4 result;
const float dots = 8.0, turn = 6.2831853;
void main() {
    float angle = atan(place.x, place.y) / turn;
    float dot = floor(fract(angle + 0.5 / dots) * dots);
    vec2 middle = 0.36 * vec2(sin(dot / dots * turn), cos(dot / dots * turn));
    float tail = fract(dot / dots - _Zelk_RealTime.y * 0.9);
    float outside = length(place - middle) - mix(0.045, 0.105, tail);
    float pixel = fwidth(place.x);
    // White with a dark rim, to be seen on any picture.
    float inner = clamp(0.5 - outside / pixel, 0.0, 1.0);
    float rim = 0.3 * clamp(1.0 - outside / 0.05, 0.0, 1.0);
    result = colour * vec4(mix(vec3(0.23, 0.16, 0.12), vec3(1.0), inner), max(inner, rim));
}
