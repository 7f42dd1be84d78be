#pragma once

#include <concepts>
#include <cstdint>
#include <utility>

#include "core/Xor128.h"
#include "engine/base/Errors.h"

namespace Zelk {

/// Any source of random 32-bit numbers.
template <class T>
concept IRandom = requires(T& random) {
    { random.NextUInt() } -> std::same_as<std::uint32_t>;
};

/// Draws from a source of random numbers. How many numbers each takes is part of what stored seeds rely on.
///
///     float windSpeed = RandExt::Range(random, 0.005f, 0.02f);
///     RandExt::Shuffle(Xor128::Instance(), tips);
namespace RandExt {

/// 0 to the largest int.
std::int32_t NextInt(IRandom auto& random) { return std::int32_t(random.NextUInt() & 0x7FFFFFFF); }
std::uint64_t NextULong(IRandom auto& random) {
    std::uint64_t low = random.NextUInt();
    return low | std::uint64_t(random.NextUInt()) << 32;
}
std::int64_t NextLong(IRandom auto& random) { return std::int64_t(NextULong(random) & ~0ull >> 1); }
// 0 to 1. The largest numbers are rounded to exactly 1.
float NextFloat(IRandom auto& random) { return float(random.NextUInt()) * 0x1p-32f; }
double NextDouble(IRandom auto& random) { return double(NextULong(random)) * 0x1p-64; }

/// From `min` to `max`. Of whole numbers `max` is never drawn.
template <class Min, class Max>
auto Range(IRandom auto& random, Min min, Max max) {
    using Number = std::common_type_t<Min, Max>;
    if constexpr (std::same_as<Number, double>) {
        return (max - min) * NextDouble(random) + min;
    } else if constexpr (std::same_as<Number, float>) {
        return (max - min) * NextFloat(random) + min;
    } else {
        static_assert(std::same_as<Number, int>);
        std::int64_t span = std::int64_t(max) - min;
        if (span == 0) throw ArgumentOutOfRangeError("RandExt::Range: there is nothing to draw from");
        return int(NextInt(random) % span + min);
    }
}
template <class Max>
Max Range(IRandom auto& random, Max max) {
    return Range(random, Max(0), max);
}

/// Around 0, never beyond 6; two of three draws lie between -1 and 1.
float NormalDistribution(IRandom auto& random) {
    float sum = 0;
    for (int i = 0; i < 12; i++) sum += NextFloat(random);
    return sum - 6;
}

/// Lists, arrays and spans.
template <class List>
void Shuffle(IRandom auto& random, List&& list) {
    using std::swap;
    for (int i = int(std::size(list)); i > 1;) {
        int j = Range(random, i--);
        swap(list[std::size_t(i)], list[std::size_t(j)]);
    }
}
template <class List>
decltype(auto) Choose(IRandom auto& random, List&& list) {
    return std::forward<List>(list)[std::size_t(Range(random, int(std::size(list))))];
}

}  // namespace RandExt

}  // namespace Zelk
