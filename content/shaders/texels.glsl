// What a texture as large as the target holds at the texel there and beside it; beyond the edge there is the last one
// again. Cheaper than to look between them.
vec2 Texel(sampler2D picture, vec2 at, int x, int y) {
    ivec2 last = textureSize(picture, 0) - 1;
    return texelFetch(picture, clamp(ivec2(at * vec2(last + 1)) + ivec2(x, y), ivec2(0), last), 0).xy;
}
