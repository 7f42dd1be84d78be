# Whatever stands on a canvas, so that it shares one draw: pictures, letters and plates. Which of them a triangle is
# stands in Uv0.w; src/engine/ui/detail/TriangleKind.h tells what the other numbers are.
shader   Zelk/UI/Default
texture  _MainTex  = white
texture  _Glyphs   = black
number   _AlphaCut = 0      # What is fainter is left out: for the edges of masks.
queue    transparent
include  letters.glsl

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
out vec4 colour;
out vec2 place;
flat out vec4 look;
flat out vec4 shape;
void main() {
    colour = Colour;
    place = Uv0.w < 0.5 ? Uv0.xy * _MainTex_Rect.zw + _MainTex_Rect.xy : Uv0.xy;
    look = vec4(1.0 / vec2(textureSize(_Glyphs, 0)), Uv0.zw);
    shape = Uv1;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
flat in vec4 look;
flat in vec4 shape;
out vec4 result;

// A software driver works through all branches for every pixel, so each of them is short.
void main() {
    // What one pixel is long here.
    vec2 steps = max(abs(dFdx(place)), abs(dFdy(place)));
    float pixel = max(steps.x, steps.y);
    float kind = look.w, edge = look.z;
    result = colour;
    if (kind < 0.5) {
        if (kind > -0.5) result *= texture(_MainTex, place);
    } else if (kind < 1.5) {
        result.a *= LetterCover(texture(_Glyphs, place * look.xy).r, pixel, vec4(edge, shape.xyz));
    } else {
        // The distance from the edge of a box with round corners, less than 0 inside.
        vec2 corner = abs(place) - shape.xy + edge;
        float outside = length(max(corner, 0.0)) + min(max(corner.x, corner.y), 0.0) - edge;
        if (kind < 2.5) {
            result.a *= clamp(0.5 - outside / pixel, 0.0, 1.0);
            // Lit from above, with a line of light along the upper edge and one of shade along the lower.
            float height = place.y / max(shape.y, 1.0), near = clamp(outside * 0.4 + 1.6, 0.0, 1.0);
            float light = near * clamp(height, 0.0, 1.0), shade = near * clamp(-height, 0.0, 1.0);
            result.rgb *= 1.0 + shape.w * (0.1 * height + 0.4 * light - 0.32 * shade);
            result.rgb += 0.08 * shape.w * light;
        } else {
            float near = clamp(0.5 - 0.5 * outside / shape.z, 0.0, 1.0);
            // As a mask, a plate is without its shadow.
            result.a *= _AlphaCut > 0.0 ? 0.0 : near * near * (3.0 - 2.0 * near);
        }
    }
    if (result.a <= _AlphaCut) discard;
}
