/*
 * Builds a gradient from added keys and reads it back in the caller's units. AddColor and
 * AddAlpha2 turn a value into a rate from 0 to 1, append it to their list and let Build replace
 * the keys of the stored gradient. Evaluation and key times read that stored gradient, so a change
 * to the lists shows after Build.
 */
#include "zelk/core/numbers/WrappedGradient.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Errors.h"
#include "engine/base/Type.h"
#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

const Type<WrappedGradient> WrappedGradient::type{
    "Zelk::WrappedGradient",
    {{"value", &WrappedGradient::value}, {"min", &WrappedGradient::min}, {"max", &WrappedGradient::max}}};

std::vector<float> DistinctKeyTimes(const Gradient& gradient) {
    std::vector<float> times;
    auto add = [&](float time) {
        auto step = [](float each) { return MathUtil::TruncateToInt(each * 262144); };
        // Compares whole steps, not distance: two close times on either side of a step's border
        // stay two.
        auto isSame = [&](float other) { return step(other) == step(time); };
        if (std::ranges::none_of(times, isSame)) times.push_back(time);
    };
    for (const GradientAlphaKey& key : gradient.AlphaKeys()) add(key.time);
    for (const GradientColorKey& key : gradient.ColorKeys()) add(key.time);
    return times;
}

void WrappedGradient::AddColor(float time, Color color) {
    // The rate is fixed here with the present range. A later SetRange does not move this key, so
    // set the range first.
    colorKeys.push_back({color, RateOf(time)});
    Build();
}

void WrappedGradient::AddAlpha2(float time, float alpha) {
    alphaKeys.push_back({alpha, RateOf(time)});
    Build();
}

void WrappedGradient::Build() {
    // One key holds everywhere.
    auto spread = [](auto keys, auto key) {
        // Works on copies, so the filled-in keys do not enter the lists of added ones. A single
        // key is doubled at 0 and 1; with none, the default key is.
        if (keys.size() > 1) return keys;
        if (!keys.empty()) key = keys[0];
        keys.assign(2, key);
        keys[0].time = 0;
        keys[1].time = 1;
        return keys;
    };
    value.SetColorKeys(spread(colorKeys, GradientColorKey{Color::White()}));
    value.SetAlphaKeys(spread(alphaKeys, GradientAlphaKey{}));
}

std::vector<float> WrappedGradient::Times() const {
    std::vector<float> times = DistinctKeyTimes(value);
    // Sorts a stored gradient's times across colour and opacity; with added keys the order stays
    // that of DistinctKeyTimes.
    if (colorKeys.empty() && alphaKeys.empty()) std::ranges::sort(times);
    return times;
}

float WrappedGradient::GetKeyAt(int i) const {
    std::vector<float> times = Times();
    if (i < 0 || i >= int(times.size())) throw IndexOutOfRangeError("WrappedGradient: there is no such key");
    // The way back from RateOf: a rate of 0.25 in a range from 10 to 30 gives 15.
    return Mix(min, max, Clamp01(times[std::size_t(i)]));
}

// 1.25 looks like 0.25, and exactly 1 like 0.
Color WrappedGradient::EvaluateCycle01(float time) const { return value.Evaluate(std::fmod(time, 1.f)); }

}  // namespace Zelk
