#pragma once

#include <cmath>
#include <concepts>
#include <cstdint>
#include <ranges>
#include <utility>

#include "engine/base/Errors.h"
#include "zelk/core/numbers/Xor128.h"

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
template <class Number = float>
Number NormalDistribution(IRandom auto& random) {
    Number sum = 0;
    for (int i = 0; i < 12; i++) sum += Range(random, Number(1));
    return sum - 6;
}
/// A factor, as often below 1 as above; two of three draws lie between exp(-f) and exp(f).
template <class Number>
Number LogNormalDistribution(IRandom auto& random, Number f) {
    return std::exp(f * NormalDistribution<Number>(random));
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
/// Each as often as its part of all rates says, which the function tells.
template <class List, class Rate>
auto Choose(IRandom auto& random, const List& list, Rate rate) {
    auto chosen = std::begin(list);
    if (chosen == std::end(list))
        throw ArgumentOutOfRangeError("RandExt::Choose: there is nothing to draw from");
    double sum = 0;
    for (const auto& element : list) sum += rate(element);
    double left = Range(random, sum);
    for (auto each = chosen; each != std::end(list); ++each) {
        chosen = each;
        left -= rate(*each);
        if (left <= 0) break;
    }
    return *chosen;
}
/// The index of one of them, each as often as its part of their sum says.
template <class List>
int RandomChoiceFollowingDistribution(IRandom auto& random, const List& probabilities) {
    return Choose(random, std::views::iota(0, int(std::size(probabilities))),
                  [&](int index) { return probabilities[std::size_t(index)]; });
}

}  // namespace RandExt

}  // namespace Zelk
