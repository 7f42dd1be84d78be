# A pane on a canvas that shows the scene behind it: as it is, softly blurred like frosted glass, or strongly.
# Needs copies of the scene: see ScreenCopyManager.
shader   Zelk/UI/ScreenCopy
texture  _Zelk_ScreenTex
number   _Lod               # 0, 1, 2.
queue    transparent

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
out vec4 colour;
void main() {
    colour = Colour;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
out vec4 result;
void main() { result = colour * vec4(textureLod(_Zelk_ScreenTex, gl_FragCoord.xy * TargetSize.zw, _Lod).rgb, 1.0); }
