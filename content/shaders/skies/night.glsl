// What shines at night.

// The moon shines through where clouds are thin.
float Moonlight(float density) { return 1.0 - smoothstep(0.5, 0.8, density); }

// Stars on a sheet, one in each cell at most; their size is in cells.
vec3 Stars(vec2 at, float size, float share) {
    vec2 cell = floor(at);
    vec3 draw = fract(sin(vec3(dot(cell, vec2(127.1, 311.7)), dot(cell, vec2(269.5, 183.3)),
                               dot(cell, vec2(71.3, 412.9)))) * 43758.5453);
    float light = max(1.0 - draw.z / share, 0.0);
    float shine = clamp(1.3 - distance(at - cell, 0.2 + 0.6 * draw.xy) / (size * (0.4 + light)), 0.0, 1.0);
    return step(draw.z, share) * shine * (0.3 + 0.7 * light) * mix(vec3(0.8, 0.88, 1.0), vec3(1.0, 0.9, 0.75), draw.x);
}

// The sheets are the sides of a cube around the viewer.
vec2 SheetOf(vec3 star) {
    vec3 size = abs(star);
    return size.x > max(size.y, size.z) ? 4.0 * star.yz / star.x + 20.0
           : size.y > size.z            ? 4.0 * star.zx / star.y + 40.0
                                        : 4.0 * star.xy / star.z + 60.0;
}
float BandOf(vec3 star) { return 4.0 * dot(star, vec3(0.64, 0.30, 0.71)); }

// `sheet` is a place among the stars, `band` the distance from the Milky Way, `moon` that from the moon's middle, in its
// own size.
vec3 WithStars(vec3 colour, float sun, vec2 sheet, float band, vec2 moon) {
    float dark = smoothstep(-0.3, -0.9, sun);
    float milk = texture(_CloudStuff, 0.11 * sheet).g * exp(-2.0 * abs(band));
    colour += dark * (Stars(22.0 * sheet, 0.09, 0.5) + Stars(9.0 * sheet, 0.06, 0.25) + 0.25 * milk * vec3(0.6, 0.7, 1.0));
    float far = length(moon), crescent = smoothstep(1.0, 0.93, far) * smoothstep(0.95, 1.05, distance(moon, vec2(0.42, 0.2)));
    colour += dark * 0.25 * exp(-1.6 * far) * vec3(0.6, 0.7, 1.0);
    return mix(colour, vec3(1.0, 0.97, 0.84), dark * crescent);
}
