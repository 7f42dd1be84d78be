# A picture of its own on one of the library's images: a photo, a film, what a camera has drawn. It fills the image and has
# the shape of its sprite.
shader   Zelk/UI/SimpleImage
texture  _ImageTex          = white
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
    vec4 picture = texture(_ImageTex, share * _ImageTex_Rect.zw + _ImageTex_Rect.xy);
    result = picture * texture(_MainTex, place) * ImageColour();
    if (result.a <= _AlphaCut) discard;
}
