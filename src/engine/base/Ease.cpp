#include "engine/base/Ease.h"

#include <cmath>

namespace Engine {
namespace {

// Each family is its curve with a gentle start; the other two are made of it.
float InSine(float t) { return 1 - std::cos(t * 1.57079633f); }
float InQuad(float t) { return t * t; }
float InCubic(float t) { return t * t * t; }
float InQuart(float t) { return t * t * t * t; }
float InQuint(float t) { return t * t * t * t * t; }
float InExpo(float t) { return std::exp2(10 * (t - 1)); }
float InCirc(float t) { return 1 - std::sqrt(1 - t * t); }
float InElastic(float t) { return std::exp2(10 * (t - 1)) * std::cos((1 - t) * 20.9439510f); }
float InBack(float t) { return t * t * (2.70158f * t - 1.70158f); }

float InBounce(float t) {
    struct Arc {
        float end;
        float middle;
        float top;
    };
    // Backward: a fall, then ever lower arcs.
    constexpr Arc arcs[] = {{1, 0, 1}, {2, 1.5f, 0.25f}, {2.5f, 2.25f, 0.0625f}, {2.75f, 2.625f, 0.015625f}};
    float left = (1 - t) * 2.75f;
    const Arc* arc = arcs;
    while (left > arc->end) arc++;
    return arc->top - (left - arc->middle) * (left - arc->middle);
}

/// Up and down in five legs.
float Flash(float t) {
    float leg = std::floor(t * 5);
    float up = t * 5 - leg;
    return int(leg) % 2 ? 1 - up : up;
}
float InFlash(float t) { return Flash(t) * t; }

constexpr float (*families[])(float) = {InSine, InQuad,    InCubic, InQuart,  InQuint, InExpo,
                                        InCirc, InElastic, InBack,  InBounce, InFlash};

}  // namespace

float Eased(Ease ease, float t) {
    if (!(t > 0)) return 0;
    if (t >= 1) return 1;
    if (ease == Ease::Default) ease = Ease::OutQuad;
    if (ease == Ease::Linear) return t;
    if (ease == Ease::Flash) return Flash(t);
    int row = int(ease) - int(Ease::InSine);
    auto in = families[row / 3];
    switch (row % 3) {
        case 0:
            return in(t);
        case 1:
            return 1 - in(1 - t);
        default:
            return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
    }
}

Ease Mirrored(Ease ease) {
    int row = int(ease) - int(Ease::InSine);
    if (row < 0 || ease == Ease::Flash || row % 3 == 2) return ease;
    return Ease(int(ease) + (row % 3 == 0 ? 1 : -1));
}

}  // namespace Engine
