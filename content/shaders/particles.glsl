// For effects of src/zelk/ui/effects that are made of many small shapes. All vertices lie at the pivot, and Uv1.x is the
// particle's number, from 0 to 1. With the keyword the particles are seen only where there was UI a moment ago.

#ifdef VERTEX

out vec2 place;  // From -1 to 1 on the shape.
flat out vec4 colour;

// From 0 to 1 by chance; the same for the particle as long as the effect lasts.
float Chance(float which) { return fract(sin((Uv1.x + _UIEffectParams.z) * 437.58 + which * 78.23) * 4375.85); }

// `way` is from the pivot, `shape` one corner of the particle, both in units.
void Show(vec2 way, vec2 shape, vec4 ownColour) {
    place = Uv0.xy * 2.0 - 1.0;
    colour = ownColour * Colour;
    colour.a *= _UIEffectParams.y;
    // So many of them are shown.
    if (Uv1.x > _UIEffectParams.w) colour.a = 0.0;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position + vec3(way + shape, 0.0), 1.0);
    if (ZELK_SCREEN_UI_EFFECT)
        colour.a *= textureLod(_Zelk_UIEffectFactorTex, gl_Position.xy / gl_Position.w * 0.5 + 0.5, 0.0).r;
}

#else

in vec2 place;
flat in vec4 colour;

#endif
