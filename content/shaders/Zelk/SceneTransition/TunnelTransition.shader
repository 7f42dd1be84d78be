# Into a tunnel and out of it: its mouth closes around the old picture and opens around the new one.
shader   Zelk/SceneTransition/TunnelTransition
number   _OldStays = 0               # See TransitionCanvas.Drawing.cpp.
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.
vector   _TransitionCanvasParam      # Width and height in pixels.
vector   _TransitionTouchPos         # Where the mouth closes.

fragment
const float stones = 22.0, turn = 6.2831853;

void main() {
    vec2 shape = vec2(_TransitionCanvasParam.x / _TransitionCanvasParam.y, 1.0);
    vec2 middle = mix(vec2(0.5), _TransitionTouchPos.xy, 0.5);
    vec2 place = (uv - middle) * shape;
    float open = max(1.0 - _TransitionProgressParam.x, _TransitionProgressParam.z);
    float far = length(shape) * 0.8;
    float hole = open * open * far, rim = 0.09 * min(hole * 6.0, 1.0);
    float outside = length(place) - hole;

    float around = fract(atan(place.y, place.x) / turn) * stones;
    float tone = fract(sin(floor(around) * 57.3 + 1.0) * 437.5);
    vec3 stone = mix(vec3(0.72, 0.62, 0.52), vec3(0.87, 0.78, 0.66), tone);
    float joint = min(min(fract(around), 1.0 - fract(around)) * turn / stones * length(place), rim - outside);
    stone *= mix(0.6, 1.0, smoothstep(0.002, 0.006, joint));
    stone *= mix(0.75, 1.0, smoothstep(0.0, 0.015, outside));

    vec3 dark = mix(vec3(0.36, 0.42, 0.27), vec3(0.20, 0.15, 0.19), (1.0 - smoothstep(0.0, 0.35, open)));
    result = vec4(outside < rim ? stone : dark, smoothstep(0.0, 0.004, outside));
}
