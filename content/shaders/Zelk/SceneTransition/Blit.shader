# Shows a transition on its canvas, and behind it the old picture while that is still there.
shader   Zelk/SceneTransition/Blit
texture  _MainTex
texture  _OldTex
vector   _OldRect = 0 0 1 1    # The canvas on the old picture: lower left and upper right corner, from 0 to 1.
number   _OldAlpha = 0
keyword  COARSE                # The transition is smaller than the canvas.
queue    transparent

cull     off
depth    less-equal
blend    alpha premultiplied
vertex
out vec4 colour;
out vec2 place;
void main() {
    colour = Colour;
    place = Uv0.xy;
    gl_Position = ViewProjection * ObjectToWorld * vec4(Position, 1.0);
}
fragment
in vec4 colour;
in vec2 place;
out vec4 result;

// Through a soft curve over four by four texels: with straight lines between them one would see each.
vec4 Drawn() {
    if (!COARSE) return texture(_MainTex, place);
    vec2 size = vec2(textureSize(_MainTex, 0)), at = place * size - 0.5, from = floor(at), x = at - from, y = 1.0 - x;
    vec2 first = y * y * y / 6.0, last = x * x * x / 6.0;
    vec2 second = 2.0 / 3.0 - 0.5 * x * x * (2.0 - x), third = 2.0 / 3.0 - 0.5 * y * y * (2.0 - y);
    vec2 low = first + second, high = third + last;
    vec2 a = (from - 0.5 + second / low) / size, b = (from + 1.5 + last / high) / size;
    return low.y * (low.x * texture(_MainTex, a) + high.x * texture(_MainTex, vec2(b.x, a.y))) +
           high.y * (low.x * texture(_MainTex, vec2(a.x, b.y)) + high.x * texture(_MainTex, b));
}

void main() {
    vec4 drawn = Drawn();
    if (_OldAlpha > 0.0) {
        float old = _OldAlpha * (1.0 - drawn.a), alpha = drawn.a + old;
        vec3 behind = texture(_OldTex, mix(_OldRect.xy, _OldRect.zw, place)).rgb;
        drawn = vec4((drawn.rgb * drawn.a + behind * old) / max(alpha, 0.001), alpha);
    }
    result = drawn * colour;
}
