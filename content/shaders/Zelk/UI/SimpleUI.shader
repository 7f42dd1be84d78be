# The library's images. simple.glsl has the rest.
shader   Zelk/UI/SimpleUI
texture  _MainTex           = white
texture  _Zelk_ColorPalette = white
number   _AlphaCut          = 0      # What is fainter is left out: for the edges of masks.
queue    transparent
include  simple.glsl

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
void main() { PlaceImage(); }
fragment
out vec4 result;
void main() {
    result = texture(_MainTex, place) * ImageColour();
    if (result.a <= _AlphaCut) discard;
}
