vec3 Picture(vec2 uv, bool isNight) {
    vec2 at = SkyPlace(uv), sun = _SunParams.xy, from = uv;
    float height = sun.y * _SkyParams.y, depth = -at.y, waves = 0.0;
    if (depth > 0.0) {
        waves = Waves(at.x, depth);
        from += waves * vec2(0.012, 0.03) * smoothstep(0.0, 0.5, depth);
        at.y = depth - 0.5 * waves;
    }
    vec4 sky = texture(_BGTex, from);
    vec3 colour = sky.rgb;
    float clouds = texture(_CloudTex, from).r, light = sky.a;
    if (isNight) {
        // The moon stands where the sun does not.
        colour = WithStars(colour, height, at, at.y - 0.55 * at.x - 1.1, (at + vec2(sun.x, 0.8 * sun.y)) / 0.24);
        light = Moonlight(clouds);
    } else {
        colour = WithSun(colour, distance(at, sun) / 0.28, height);
    }
    colour = mix(colour, CloudColour(height, light), Edge(clouds));
    if (depth > 0.0) colour = InSea(colour, waves, at.x - sun.x, depth, height);
    return colour;
}
