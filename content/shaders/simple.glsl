// What the library's images (src/zelk/ui/images) are drawn with: their texture, coloured from the palette, and what shows that
// one is pressed. Vertices hold pairs of numbers from 0 to 1, packed into one:
//     Uv0.x  the place in the texture                 Uv1.x  the longer side / 1024 and width / height / 4
//     Uv0.y  the place on the image                   Uv1.y  the column of the palette and the panel / 512
// _Zelk_UIPressing has (panel / 512, how far it is pressed, the former palette column and how much of it is left, where
// the finger is on the screen). Packed numbers cannot be interpolated: vertex shaders take them apart.
#ifdef VERTEX

uniform vec4 _Zelk_UIPressing[8];
out vec2 place;
out vec2 share;
out vec4 colour;
out vec4 pressedColour;
flat out vec3 press;  // The finger, and how far.

// In steps of 1/512.
vec2 Unpack(float pair) {
    float first = floor(pair / 4096.0);
    return vec2(first, pair - first * 4096.0);
}

// Row 0 is the main colour, row 1 the second one.
vec4 FromPalette(float column, float row) {
    return textureLod(_Zelk_ColorPalette, vec2((column + 0.5) / 512.0, (row + 0.5) / 2.0), 0.0);
}

void PlaceImage() {
    place = Unpack(Uv0.x) / 512.0;
    share = Unpack(Uv0.y) / 512.0;
    vec2 look = Unpack(Uv1.y);
    vec4 main = FromPalette(look.x, 0.0), second = FromPalette(look.x, 1.0);
    press = vec3(0.0);
    for (int i = 0; i < 8; i++) {
        vec4 entry = _Zelk_UIPressing[i];
        if (look.y < 0.5 || abs(entry.x * 512.0 - look.y) > 0.5) continue;
        vec2 former = Unpack(entry.z);
        main = mix(main, FromPalette(former.x, 0.0), former.y / 512.0);
        second = mix(second, FromPalette(former.x, 1.0), former.y / 512.0);
        press = vec3(Unpack(entry.w), Unpack(entry.y).x) / 512.0;
    }
    colour = main * Colour;
    pressedColour = mix(main, second, 0.5) * Colour * vec4(vec3(0.94), 1.0);
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}

#else

in vec2 place;
in vec2 share;
in vec4 colour;
in vec4 pressedColour;
flat in vec3 press;

// The colour of a press spreads from the finger until it fills the image.
vec4 ImageColour() {
    vec2 right = dFdx(share), up = dFdy(share);
    if (press.z <= 0.0) return colour;
    vec2 way = press.xy / TargetSize.zw - gl_FragCoord.xy;
    vec2 finger = clamp(share + right * way.x + up * way.y, 0.0, 1.0);
    if (press.xy == vec2(0.0)) finger = vec2(0.5);  // A gamepad has none.
    vec2 size = 1.0 / max(vec2(length(vec2(right.x, up.x)), length(vec2(right.y, up.y))), 1e-6);
    float reach = length(max(finger, 1.0 - finger) * size);
    float away = length((share - finger) * size) / reach;
    return mix(colour, pressedColour, clamp((press.z * 1.3 - away) / 0.3, 0.0, 1.0));
}

#endif
