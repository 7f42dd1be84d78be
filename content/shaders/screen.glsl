// The vertex stage of every pass that has none of its own: the pass fills its target.
// `uv` runs from 0 to 1 from the bottom left.
#ifdef VERTEX
// What is left out at the left, bottom, right and top; nothing, unless somebody sets it.
uniform vec4 _Zelk_PartialVert;
out vec2 uv;
void main() {
    uv = mix(_Zelk_PartialVert.xy, 1.0 - _Zelk_PartialVert.zw, Position.xy * 0.5 + 0.5);
    gl_Position = vec4(uv * 2.0 - 1.0, 1.0, 1.0);  // On the far plane.
}
#else
in vec2 uv;
out vec4 result;
#endif
