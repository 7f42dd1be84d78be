# A magnifying glass on a canvas: shows the scene around the place that was touched last, twice as large. Needs copies of
# the scene and stands on a square: see TouchPointMirror.
shader   Zelk/UI/ScreenTouchImage
texture  _Zelk_ScreenTex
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
uniform vec4 _Zelk_TouchPos;
in vec4 colour;
in vec2 place;
out vec4 result;
void main() {
    // A quarter of the screen's height across.
    vec2 around = place * 0.125 * vec2(TargetSize.y / TargetSize.x, 1.0);
    float outside = length(place) - 1.0;
    result = colour * vec4(textureLod(_Zelk_ScreenTex, _Zelk_TouchPos.xy + around, 0.0).rgb, 1.0);
    result.a *= clamp(0.5 - outside / fwidth(outside), 0.0, 1.0);
}
