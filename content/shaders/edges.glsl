// Smooths the stairs of slanted edges: finds how the brightness changes around a pixel and blurs along the edge.
#ifdef FRAGMENT

float Brightness(vec3 colour) { return dot(colour, vec3(0.3, 0.6, 0.1)); }

// Of a picture as large as the target.
vec3 SmoothEdges(sampler2D picture) {
    ivec2 at = ivec2(gl_FragCoord.xy), low = max(at - 1, 0), high = min(at + 1, textureSize(picture, 0) - 1);
    vec3 above = texelFetch(picture, ivec2(at.x, high.y), 0).rgb;
    vec3 below = texelFetch(picture, ivec2(at.x, low.y), 0).rgb;
    vec3 right = texelFetch(picture, ivec2(high.x, at.y), 0).rgb;
    vec3 left = texelFetch(picture, ivec2(low.x, at.y), 0).rgb;
    vec2 along = vec2(Brightness(above - below), Brightness(left - right));
    bool rises = along.x * along.y > 0.0;
    vec3 ahead = texelFetch(picture, ivec2(high.x, rises ? high.y : low.y), 0).rgb;
    vec3 behind = texelFetch(picture, ivec2(low.x, rises ? low.y : high.y), 0).rgb;

    // The mean of two places on both sides of the pixel, up to 0.9 pixels away. Each lies between four texels; the
    // pixel itself is one of them.
    vec2 aside = abs(along);
    float contrast = aside.x + aside.y;
    aside *= 0.9 * smoothstep(0.04, 0.16, contrast) / max(contrast, 0.02);
    vec2 rest = 1.0 - aside;
    return rest.x * rest.y * texelFetch(picture, at, 0).rgb +
           0.5 * (aside.x * rest.y * (left + right) + rest.x * aside.y * (above + below) +
                  aside.x * aside.y * (ahead + behind));
}

#endif
