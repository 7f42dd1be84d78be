# The old picture becomes a photo, and is put away.
shader   Zelk/SceneTransition/PhotoTransition
texture  _MainTex
number   _StaysFine = 1              # See TransitionCanvas.Drawing.cpp.
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.
vector   _TransitionCanvasParam      # Width and height in pixels.

fragment
void main() {
    vec2 shape = vec2(_TransitionCanvasParam.x / _TransitionCanvasParam.y, 1.0);
    float fall = _TransitionProgressParam.z * _TransitionProgressParam.z;
    float angle = -0.35 * fall;
    vec2 place = (uv - 0.5) * shape + vec2(0.15 * fall, 1.5 * fall);
    place = mat2(cos(angle), sin(angle), -sin(angle), cos(angle)) * place;

    float border = 0.045 * smoothstep(0.0, 1.0, _TransitionProgressParam.x);
    vec2 fromEdge = 0.5 * shape - abs(place);
    float inside = min(fromEdge.x, fromEdge.y);
    if (inside < 0.0) {
        result = vec4(0.17, 0.11, 0.09, 0.35 * smoothstep(-0.05, 0.0, inside));
        return;
    }
    // All of the picture stays on the photo.
    vec2 inPhoto = place / (shape - 2.0 * border) + 0.5;
    vec3 paper = vec3(1.0, 0.985, 0.95) * mix(0.93, 1.0, smoothstep(0.0, 0.004, inside));
    result = vec4(inside < border ? paper : texture(_MainTex, inPhoto).rgb, 1.0);
}
