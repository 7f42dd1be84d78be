// Smooths the stairs of slanted edges: finds how the brightness changes around a pixel and reads along the edge.
#ifdef FRAGMENT

float Brightness(vec3 colour) { return dot(colour, vec3(0.3, 0.6, 0.1)); }

vec3 SmoothEdges(sampler2D picture, vec2 uv) {
    ivec2 at = ivec2(gl_FragCoord.xy), last = textureSize(picture, 0) - 1;
    float above = Brightness(texelFetch(picture, min(at + ivec2(0, 1), last), 0).rgb);
    float below = Brightness(texelFetch(picture, max(at - ivec2(0, 1), 0), 0).rgb);
    float right = Brightness(texelFetch(picture, min(at + ivec2(1, 0), last), 0).rgb);
    float left = Brightness(texelFetch(picture, max(at - ivec2(1, 0), 0), 0).rgb);
    vec2 along = vec2(above - below, left - right);
    float contrast = abs(along.x) + abs(along.y);
    along *= 0.9 * smoothstep(0.04, 0.16, contrast) / max(contrast, 0.02) / vec2(last + 1);
    return 0.5 * (textureLod(picture, uv + along, 0.0).rgb + textureLod(picture, uv - along, 0.0).rgb);
}

#endif
