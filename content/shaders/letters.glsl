// Lets any shader draw the letters of a text. Their picture, `_Glyphs`, tells for each place how far it lies inside
// the letter. The shader says
//
//   texture _Glyphs = black
//   include letters.glsl
//   vertex      PassLetter();
//   fragment    result.a *= Letter();
//
// Letter() is how much of the pixel is covered, and 1 everywhere on graphics that are no text.

// `letter` is the edge, the inner edge of outlines, the softness, and how much `inside` changes from one pixel of the
// picture to the next; `pixel` is how many of those one on the screen is long.
float LetterCover(float inside, float pixel, vec4 letter) {
    float fade = max(pixel * letter.w, 0.001) + 2.0 * letter.z;
    // An outline ends where the picture does, or the letter would stand in a box.
    float edge = max(letter.x, 0.5 * fade + letter.w);
    return clamp((inside - edge) / fade + 0.5, 0.0, 1.0) * clamp((letter.y - inside) / fade + 1.5, 0.0, 1.0);
}

#ifdef VERTEX
out vec2 letterPlace;
flat out vec4 letterLook;
void PassLetter() {
    letterPlace = Uv0.xy;
    // Effects that cut a text to pieces may leave nothing but the place: then letters are plain.
    letterLook = Uv1.z > 0.0 ? vec4(Uv0.z, Uv1.xyz) : vec4(0.5, 2.0, 0.0, 1.0 / 16.0);
}
#else
in vec2 letterPlace;
flat in vec4 letterLook;
float Letter() {
    vec2 steps = max(abs(dFdx(letterPlace)), abs(dFdy(letterPlace))), size = vec2(textureSize(_Glyphs, 0));
    float inside = texture(_Glyphs, letterPlace / size).r;
    return size.x > 1.0 ? LetterCover(inside, max(steps.x, steps.y), letterLook) : 1.0;
}
#endif
