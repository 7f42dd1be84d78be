# Whatever stands on a canvas, so that it shares one draw: pictures, letters and plates. Which of them a triangle is
# stands in Uv0.w; src/engine/ui/detail/Shapes.h tells what the other numbers are.
shader   Zelk/UI/Default
texture  _MainTex  = white
texture  _Glyphs   = black
number   _AlphaCut = 0      # What is fainter is left out: for the edges of masks.
queue    transparent

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
out vec4 colour;
out vec2 place;
flat out vec2 look;
flat out vec4 shape;
void main() {
    colour = Colour;
    place = Uv0.w < 0.5 ? Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy : Uv0.xy;
    look = Uv0.zw;
    shape = Uv1;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
flat in vec2 look;
flat in vec4 shape;
out vec4 result;

// How much of the pixel lies beyond an edge at 0; `pixel` is what one pixel is long there.
float Beyond(float value, float pixel) { return clamp(value / pixel + 0.5, 0.0, 1.0); }

// Distance from the edge of a box with round corners around the origin; less than 0 inside.
float Outside(vec2 at, vec2 halfSize, float radius) {
    vec2 corner = abs(at) - halfSize + radius;
    return length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - radius;
}

void main() {
    vec2 across = dFdx(place), down = dFdy(place);
    float pixel = sqrt(max(dot(across, across), dot(down, down)));
    result = colour;
    if (look.y < 0.5) {
        result *= texture(_MainTex, place);
    } else if (look.y < 1.5) {
        float inside = texture(_Glyphs, place / vec2(textureSize(_Glyphs, 0))).r;
        float width = max(pixel / 16.0, 0.001) + 2.0 * shape.y;
        float ring = shape.x > 1.0 ? 1.0 : 1.0 - Beyond(inside - shape.x - width, width);
        result.a *= Beyond(inside - look.x, width) * ring;
    } else if (look.y < 2.5) {
        float outside = Outside(place, shape.xy, look.x);
        result.a *= Beyond(-outside, pixel);
        if (shape.z > 0.0) result.a *= Beyond(outside + shape.z + pixel, pixel);
        // Lit from above, with a line of light along the upper edge and one of shade along the lower.
        float height = place.y / max(shape.y, 1.0), shine = shape.w;
        float light = smoothstep(-4.5, -2.5, outside) * smoothstep(-0.2, 0.9, height);
        float shade = smoothstep(-5.0, -1.0, outside) * smoothstep(0.2, -0.9, height);
        result.rgb *= 1.0 + 0.1 * shine * height;
        result.rgb = mix(result.rgb, result.rgb * 1.25 + 0.06, 1.4 * shine * light);
        result.rgb *= 1.0 - 0.32 * shine * shade;
    } else {
        float near = clamp(0.5 - Outside(place, shape.xy, look.x) / shape.z * 0.5, 0.0, 1.0);
        vec2 offset = vec2(floor(shape.w / 4096.0), mod(shape.w, 4096.0)) / 8.0 - 256.0;
        float besidePlate = Outside(place + offset, shape.xy, look.x);
        result.a *= near * near * (3.0 - 2.0 * near) * Beyond(besidePlate + pixel, pixel);
        if (_AlphaCut > 0.0) discard;  // As a mask, a plate is without its shadow.
    }
    if (result.a <= _AlphaCut) discard;
}
