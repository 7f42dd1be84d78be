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
        // The sheets of the stars are the sides of a cube.
        vec3 star = AmongStars(way), moon = AmongStars(-_SunParams.xyz), size = abs(star);
        vec2 sheet = size.x > max(size.y, size.z) ? 4.0 * star.yz / star.x + 20.0
                     : size.y > size.z            ? 4.0 * star.zx / star.y + 40.0
                                                  : 4.0 * star.xy / star.z + 60.0;
        vec2 besideMoon = vec2(dot(star, cross(moon, vec3(0.0, 0.0, 1.0))), star.z);
        besideMoon += 2.0 * step(dot(star, moon), 0.0);
        colour = WithStars(colour, height, sheet, 4.0 * dot(star, vec3(0.64, 0.30, 0.71)), besideMoon / 0.06);
        clouds = CloudColour(height, Moonlight(density));
    } else {
        if (way.y > 0.0) colour = WithSun(colour, distance(way, _SunParams.xyz) / 0.07, height);
        clouds = texture(_CloudShadowTex, uv).rgb;
    }
    colour = mix(colour, clouds, Edge(density));
    return colour;
}
