# The planks of the table slide over the old picture, one after the other, and on until the new one is free.
shader   Zelk/SceneTransition/PlanksTransition
number   _OldStays = 0               # See TransitionCanvas.Drawing.cpp.
vector   _TransitionProgressParam    # Fade-out, time covered, fade-in.
vector   _TransitionCanvasParam      # Width and height in pixels.
number   _Direction = 1              # They come from the right; from the left with -1.

fragment
const float planks = 6.0;
float Eased(float progress, float late) { return clamp((progress - 0.4 * late) / 0.6, 0.0, 1.0); }
float Disc(vec2 place, float radius) { return 1.0 - smoothstep(radius - 0.015, radius, length(place)); }

void main() {
    float fromTop = (1.0 - uv.y) * planks;
    float plank = floor(fromTop), across = fract(fromTop);
    float late = plank / (planks - 1.0);
    float come = 1.0 - pow(1.0 - Eased(_TransitionProgressParam.x, late), 3.0);
    float go = pow(Eased(_TransitionProgressParam.z, late), 3.0);

    // Along the plank, from 0 to 1 while it covers the picture.
    float along = (_Direction > 0.0 ? uv.x : 1.0 - uv.x) - 1.0 + come + go;
    float outside = max(-along, along - 1.0);
    if (outside > 0.0 || come == 0.0) {
        float shadow = come > 0.0 ? 0.35 * (1.0 - smoothstep(0.0, 0.03, outside)) : 0.0;
        result = vec4(0.17, 0.11, 0.09, shadow);
        return;
    }

    float place = along * _TransitionCanvasParam.x / _TransitionCanvasParam.y * planks;  // In widths of a plank.
    float tone = fract(sin((plank + 1.0) * 91.7) * 437.5);
    vec3 wood = mix(vec3(0.42, 0.29, 0.19), vec3(0.48, 0.34, 0.22), tone);
    float grain = sin(across * 26.0 + sin(place * 0.7 + plank * 5.0) * 1.3) * sin(across * 11.0 + place * 0.2 + tone * 9.0);
    wood *= 1.0 - 0.07 * smoothstep(0.3, 0.9, grain);
    // Light on the upper edge, dark between the planks, and a nail at each end.
    wood = mix(wood, wood * 1.2, (1.0 - smoothstep(0.03, 0.07, across)));
    wood = mix(wood, vec3(0.25, 0.16, 0.11), max(smoothstep(0.94, 0.97, across), (1.0 - smoothstep(0.005, 0.015, across))));
    float fromEnd = min(place, _TransitionCanvasParam.x / _TransitionCanvasParam.y * planks - place);
    wood = mix(wood, vec3(0.25, 0.16, 0.11), (1.0 - smoothstep(0.02, 0.05, fromEnd)));
    vec2 nail = vec2(fromEnd - 0.3, across - 0.5);
    wood = mix(wood, vec3(0.27, 0.18, 0.13), Disc(nail, 0.075));
    wood = mix(wood, vec3(0.80, 0.71, 0.58), Disc(nail + vec2(0.0, 0.012), 0.055));
    result = vec4(wood, 1.0);
}
