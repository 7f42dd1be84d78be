#pragma once

#include <bit>
#include <cstdint>

#include "zelk/core/Fwd.h"

namespace Zelk {

// One slot for a whole number or one with a fraction. The caller remembers which of the two it has stored;
// the other view shows the same bits.

class IntOrFloat {
public:
    constexpr IntOrFloat() = default;
    constexpr IntOrFloat(std::int32_t value) : bits(value) {}
    constexpr IntOrFloat(float value) : bits(FloatToInt(value)) {}

    constexpr std::int32_t IntValue() const { return bits; }
    constexpr float FloatValue() const { return IntToFloat(bits); }

    static constexpr std::int32_t FloatToInt(float v) { return std::bit_cast<std::int32_t>(v); }
    static constexpr float IntToFloat(std::int32_t v) { return std::bit_cast<float>(v); }

private:
    std::int32_t bits = 0;
};

class LongOrDouble {
public:
    constexpr LongOrDouble() = default;
    constexpr LongOrDouble(std::int64_t value) : bits(value) {}
    constexpr LongOrDouble(double value) : bits(DoubleToLong(value)) {}

    constexpr std::int64_t LongValue() const { return bits; }
    constexpr double DoubleValue() const { return LongToDouble(bits); }

    static constexpr std::int64_t DoubleToLong(double v) { return std::bit_cast<std::int64_t>(v); }
    static constexpr double LongToDouble(std::int64_t v) { return std::bit_cast<double>(v); }

private:
    std::int64_t bits = 0;
};

}  // namespace Zelk
