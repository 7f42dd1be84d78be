// The colours of painted skies, through the whole day.
//
// All depends on the sun's height in steps of light: 2 and more is day, 1 a golden evening, 0 a sunset, -0.3 dusk and
// -1.2 deep night. Between them everything fades, so that a day can pass in a minute without a jump.
uniform vec4 _SunParams, _SunColor, _SkyParams, _CloudParams;
uniform sampler2D _CloudStuff;

float Step(float from, float to, float height) { return clamp((height - from) / (to - from), 0.0, 1.0); }

vec3 Through(float sun, vec3 night, vec3 dusk, vec3 sunset, vec3 golden, vec3 day) {
    vec3 colour = mix(night, dusk, Step(-1.2, -0.3, sun));
    colour = mix(colour, sunset, Step(-0.3, 0.15, sun));
    colour = mix(colour, golden, Step(0.15, 1.0, sun));
    return mix(colour, day, Step(1.0, 2.0, sun));
}

// `up` is 0 at the horizon and 1 above; `toward` is 1 where the sun is and 0 on the other side.
vec3 SkyColour(float sun, float up, float toward) {
    vec3 horizon = Through(sun, vec3(0.13, 0.19, 0.38), vec3(0.80, 0.42, 0.42), vec3(1.00, 0.66, 0.36),
                           vec3(1.00, 0.86, 0.64), vec3(0.86, 0.94, 0.95));
    vec3 low = Through(sun, vec3(0.08, 0.13, 0.31), vec3(0.46, 0.30, 0.50), vec3(0.96, 0.47, 0.40),
                       vec3(0.93, 0.78, 0.72), vec3(0.60, 0.83, 0.95));
    vec3 high = Through(sun, vec3(0.05, 0.08, 0.22), vec3(0.20, 0.19, 0.43), vec3(0.55, 0.39, 0.62),
                        vec3(0.52, 0.68, 0.86), vec3(0.34, 0.68, 0.92));
    vec3 top = Through(sun, vec3(0.03, 0.05, 0.16), vec3(0.08, 0.10, 0.27), vec3(0.23, 0.27, 0.54),
                       vec3(0.28, 0.50, 0.80), vec3(0.16, 0.48, 0.84));
    // Away from the sun the warm colours are paler and lie lower.
    float away = (1.0 - toward) * Step(-1.0, -0.2, sun) * (1.0 - Step(1.0, 2.0, sun));
    up = clamp(up * (1.0 + 0.6 * away), 0.0, 1.0);
    vec3 colour = mix(horizon, low, smoothstep(0.0, 0.22, up));
    colour = mix(colour, high, smoothstep(0.12, 0.55, up));
    colour = mix(colour, top, smoothstep(0.4, 1.0, up));
    return mix(colour, mix(top, vec3(0.86, 0.62, 0.70), 0.45 * (1.0 - up)), 0.55 * away);
}

// `light` is how much of the sun's light arrives, or of the moon's: at dusk, when the one takes over from the other, it
// makes no difference.
vec3 CloudColour(float sun, float light) {
    vec3 shade = Through(sun, vec3(0.09, 0.12, 0.27), vec3(0.40, 0.28, 0.45), vec3(0.53, 0.36, 0.53),
                         vec3(0.74, 0.66, 0.76), vec3(0.70, 0.79, 0.90));
    vec3 bright = Through(sun, vec3(0.24, 0.31, 0.54), vec3(0.40, 0.28, 0.45), vec3(1.00, 0.68, 0.50),
                          vec3(1.00, 0.91, 0.78), vec3(1.00, 1.00, 0.99));
    return mix(shade, bright, light);
}

float Edge(float density) { return smoothstep(0.48, 0.54, density); }

// How much of the sun's light reaches a cloud, which lies in that direction; 1 is the height of the picture.
float LightOnClouds(sampler2D clouds, vec2 uv, vec2 toward) {
    float here = texture(clouds, uv).r, between = 0.0, slope = here - texture(clouds, uv + 0.008 * toward).r;
    for (float i = 1.0; i < 6.0; i++) between += max(texture(clouds, uv + 0.004 * i * i * toward).r - 0.48, 0.0);
    return clamp(exp(-1.3 * between) + 5.0 * slope, 0.0, 1.0);
}

// `away` is the distance from the sun's middle, in its own size.
vec3 WithSun(vec3 colour, float away, float sun) {
    vec3 disc = mix(vec3(1.00, 0.86, 0.58), vec3(1.00, 0.98, 0.88), Step(0.0, 2.0, sun));
    return mix(colour, disc, smoothstep(1.03, 0.97, away));
}

// Waves of a calm sea, `depth` below the horizon: -0.5 to 0.4.
float Waves(float aside, float depth) {
    vec2 at = vec2(0.6 * aside / (depth + 0.25), 1.4 / (depth + 0.12));
    return texture(_CloudStuff, at + 0.003 * _CloudParams.xy).b - 0.6;
}
// What the sea makes of the sky that it mirrors; `aside` is counted from the sun.
vec3 InSea(vec3 mirrored, float waves, float aside, float depth, float sun) {
    float glitter = smoothstep(0.02, 0.2, waves) * exp(-2.2 * abs(aside) / (0.4 + depth));
    glitter *= Step(-0.3, 0.0, sun) * (1.0 - Step(1.2, 2.6, sun));
    return mirrored * vec3(0.88, 0.87, 0.93) + 0.55 * exp(-0.3 * depth) * glitter * vec3(1.0, 0.8, 0.55);
}

// Less than one step of the display, so that gradients show no bands.
float Grain(vec2 pixel) {
    return (fract(52.9829189 * fract(dot(pixel, vec2(0.06711056, 0.00583715)))) - 0.5) / 255.0;
}
