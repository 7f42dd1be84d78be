# The blades of a camera close for a moment.
shader   Zelk/SceneTransition/ShutterTransition
number   _OldStays = 0               # See TransitionCanvas.Drawing.cpp.
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.
vector   _TransitionCanvasParam      # Width and height in pixels.

fragment
const float blades = 6.0, turn = 6.2831853;
vec2 Outward(float blade, float twist) { return vec2(cos(blade / blades * turn + twist), sin(blade / blades * turn + twist)); }

void main() {
    vec2 shape = vec2(_TransitionCanvasParam.x / _TransitionCanvasParam.y, 1.0);
    vec2 place = (uv - 0.5) * shape;
    float open = max(1.0 - _TransitionProgressParam.x, _TransitionProgressParam.z);
    float hole = open * open * 0.6 * length(shape);
    result = vec4(0.66, 0.57, 0.56, 0.0);
    // A blade covers what lies beyond its side of the hole, and lies below the next one.
    for (float blade = 0.0; blade < blades; blade++) {
        float beyond = dot(place, Outward(blade, open)) - hole, free = hole - dot(place, Outward(blade + 1.0, open));
        if (beyond <= 0.0 || free < 0.0) continue;
        vec3 metal = mix(vec3(0.22, 0.17, 0.20), vec3(0.38, 0.31, 0.35), smoothstep(0.0, 0.12, free));
        result = vec4(mix(vec3(0.66, 0.57, 0.56), metal, smoothstep(0.002, 0.008, beyond)), 1.0);
    }
}
