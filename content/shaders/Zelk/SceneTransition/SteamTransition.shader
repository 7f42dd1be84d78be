# Puffs of steam swell until they hide the old picture, and vanish before the new one.
shader   Zelk/SceneTransition/SteamTransition
number   _OldStays = 0               # See TransitionCanvas.Drawing.cpp.
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.
vector   _TransitionCanvasParam      # Width and height in pixels.
vector   _TransitionTouchPos         # Where the first puff rises.

fragment
const float rows = 4.0;
vec2 Random(vec2 cell) { return fract(sin(vec2(dot(cell, vec2(127.1, 311.7)), dot(cell, vec2(269.5, 183.3)))) * 43758.5); }

void main() {
    float shape = _TransitionCanvasParam.x / _TransitionCanvasParam.y;
    vec2 place = uv * vec2(shape, 1.0) * rows, start = _TransitionTouchPos.xy * vec2(shape, 1.0) * rows;
    float swell = _TransitionProgressParam.x * 1.5, fade = _TransitionProgressParam.z * 1.5;
    float deepest = 0.0, sum = 0.0;
    vec2 inPuff = vec2(0.0);
    for (int i = 0; i < 9; i++) {
        vec2 cell = floor(place) + vec2(float(i % 3) - 1.0, float(i / 3) - 1.0);
        vec2 random = Random(cell);
        float late = 0.5 * min(distance(cell, start) / (rows * shape), 1.0);
        float size = smoothstep(0.0, 1.0, swell - late) * (1.0 - smoothstep(0.0, 1.0, fade - late));
        float radius = max(size * (1.05 + 0.3 * random.x), 0.001);
        vec2 from = place - cell - 0.5 - 0.45 * (random - 0.5);
        float depth = radius - length(from);
        // Puffs that touch melt into one another.
        float weight = exp(9.0 * depth);
        deepest = max(deepest, depth);
        sum += weight;
        inPuff += weight * from / radius;
    }
    float covers = smoothstep(0.0, 0.03, deepest);
    // Round, with the light from the upper left.
    vec3 steam = mix(vec3(0.87, 0.81, 0.75), vec3(1.0, 0.99, 0.95), smoothstep(-0.9, 0.3, dot(inPuff / sum, vec2(-0.4, 0.9))));
    result = vec4(steam, covers);
}
