/*
 * Evaluates colour and opacity along a gradient as two separate lookups in key lists of their own.
 * The setters sort the keys by time, and the lookup relies on that order for its binary search.
 * Loading through the described properties uses the same setters.
 */
#include "engine/math/Gradient.h"

#include <algorithm>

#include "engine/base/Type.h"

namespace Engine {

const Type<GradientColorKey> GradientColorKey::type{
    "GradientColorKey", {{"color", &GradientColorKey::color}, {"time", &GradientColorKey::time}}};
const Type<GradientAlphaKey> GradientAlphaKey::type{
    "GradientAlphaKey", {{"alpha", &GradientAlphaKey::alpha}, {"time", &GradientAlphaKey::time}}};
const Type<Gradient> Gradient::type{"Gradient",
                                    {{"colorKeys", &Gradient::ColorKeys, &Gradient::SetColorKeys},
                                     {"alphaKeys", &Gradient::AlphaKeys, &Gradient::SetAlphaKeys},
                                     {"mode", &Gradient::mode}}};

namespace {

template <class Key, class Value>
Value ValueAt(const std::vector<Key>& keys, Value Key::* value, float time, GradientMode mode, Value none) {
    if (keys.empty()) return none;
    // Finds the first key at or after the time. For keys at 0 and 1, time 0.25 finds the second
    // and mixes a quarter of it in.
    auto after = std::ranges::lower_bound(keys, time, {}, &Key::time);
    if (after == keys.end()) return keys.back().*value;
    if (after == keys.begin() || mode == GradientMode::Fixed) return (*after).*value;
    auto before = after - 1;
    // The key before is strictly earlier than the time, so the divisor is above 0 even when keys
    // share a time.
    return Mix((*before).*value, (*after).*value, (time - before->time) / (after->time - before->time));
}

}  // namespace

void Gradient::SetColorKeys(std::vector<GradientColorKey> keys) {
    // Stable, so keys with equal times keep their given order and make a hard step.
    std::ranges::stable_sort(keys, {}, &GradientColorKey::time);
    colorKeys = std::move(keys);
}

void Gradient::SetAlphaKeys(std::vector<GradientAlphaKey> keys) {
    std::ranges::stable_sort(keys, {}, &GradientAlphaKey::time);
    alphaKeys = std::move(keys);
}

Color Gradient::Evaluate(float time) const {
    Color color = ValueAt(colorKeys, &GradientColorKey::color, time, mode, Color::White());
    return color.WithAlpha(ValueAt(alphaKeys, &GradientAlphaKey::alpha, time, mode, 1.f));
}

}  // namespace Engine
