uniform vec4 _SkyRotation;

// A direction as seen from the stars, which turn with the sun.
vec3 AmongStars(vec3 way) {
    vec3 axis = -_SkyRotation.xyz;
    return way + 2.0 * cross(axis, cross(axis, way) + _SkyRotation.w * way);
}

vec3 Picture(vec2 uv, bool isNight) {
    vec3 way = Direction(uv);
    float height = SunHeight();
    float density = texture(_CloudTex, uv).r;
    vec3 colour = texture(_BGTex, uv).rgb, clouds;
    if (HasSea()) way.y = abs(way.y);
    if (isNight) {
        vec3 star = AmongStars(way), moon = AmongStars(-_SunParams.xyz);
        vec2 besideMoon = vec2(dot(star, cross(moon, vec3(0.0, 0.0, 1.0))), star.z);
        besideMoon += 2.0 * step(dot(star, moon), 0.0);
        colour = WithStars(colour, height, SheetOf(star), BandOf(star), besideMoon / 0.06);
        clouds = CloudColour(height, Moonlight(density));
    } else {
        if (way.y > 0.0) colour = WithSun(colour, distance(way, _SunParams.xyz) / 0.07, height);
        clouds = texture(_CloudShadowTex, uv).rgb;
    }
    colour = mix(colour, clouds, Edge(density));
    return colour;
}
