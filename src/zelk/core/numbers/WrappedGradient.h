#pragma once

#include "engine/math/Gradient.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The times of a gradient's keys, those of the opacity first. Times that agree in steps of 1/262144 are one.
std::vector<float> DistinctKeyTimes(const Gradient& gradient);

/// A gradient over a range of values, like colours over a temperature. It is the stored gradient until the
/// first key is added; from then on it is made of the added keys only, in any order. Values are in the
/// caller's units.
class WrappedGradient {
public:
    static const Type<WrappedGradient> type;

    GradientMode GetMode() const { return value.mode; }
    void SetMode(GradientMode mode) { value.mode = mode; }
    /// For keys that are added from now on, and for evaluation.
    void SetRange(float minValue, float maxValue) {
        min = minValue;
        max = maxValue;
    }

    void AddColor(float time, Color color);
    void AddAlpha2(float time, float alpha);
    void AddColorWithAlpha(float time, Color color) {
        AddColor(time, color);
        AddAlpha2(time, color.a);
    }

    int Count() const { return int(Times().size()); }
    float GetKeyAt(int i) const;

    Color Evaluate(float time) const { return value.Evaluate(RateOf(time)); }
    /// Without the range.
    Color Evaluate01(float time) const { return value.Evaluate(time); }
    /// The end of the range and everything above it look like its beginning.
    Color EvaluateCycle(float time) const { return EvaluateCycle01(RateOf(time)); }
    Color EvaluateCycle01(float time) const;

private:
    float RateOf(float time) const { return min == max ? 0 : Clamp01((time - min) / (max - min)); }
    void Build();
    std::vector<float> Times() const;

    // Saved.
    Gradient value;
    float min = 0;
    float max = 1;

    // Added in this run.
    std::vector<GradientColorKey> colorKeys;
    std::vector<GradientAlphaKey> alphaKeys;
};

}  // namespace Zelk
