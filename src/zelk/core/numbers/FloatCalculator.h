#pragma once

#include <concepts>

#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

/// The arithmetic of one kind of number, for code that is written once for all of them.
template <class Calculator, class T>
concept ICalculatable = requires(T a, T b, double t) {
    { Calculator::Zero() } -> std::same_as<T>;
    { Calculator::Eq(a, b) } -> std::same_as<bool>;
    { Calculator::Lerp(a, b, t) } -> std::same_as<T>;
    { Calculator::Sub(a, b) } -> std::same_as<T>;
    { Calculator::Add(a, b) } -> std::same_as<T>;
    { Calculator::Less(a, b) } -> std::same_as<bool>;
};

struct FloatCalculator {
    static constexpr float Zero() { return 0; }
    static bool Eq(float a, float b) { return MathUtil::Approximately(a, b); }
    static constexpr float Lerp(float a, float b, double t) { return float(b * t + (1 - t) * a); }
    static constexpr float Sub(float a, float b) { return a - b; }
    static constexpr float Add(float a, float b) { return a + b; }
    static constexpr bool Less(float a, float b) { return a < b; }
};

}  // namespace Zelk
