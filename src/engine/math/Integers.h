/*
 * Plain integer values that start at zero and compare member by member. They do no arithmetic and
 * check nothing, so a negative length or size stays as it was given, and whoever uses them has to
 * deal with it.
 */
#pragma once

#include <cstdint>

namespace Engine {

/// Cells, pixels and places in lists.
struct Vector2Int {
    std::int32_t x = 0;
    std::int32_t y = 0;
    constexpr bool operator==(const Vector2Int&) const = default;
};
struct Vector3Int {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t z = 0;
    constexpr bool operator==(const Vector3Int&) const = default;
};
struct RangeInt {
    std::int32_t start = 0;
    std::int32_t length = 0;
    constexpr bool operator==(const RangeInt&) const = default;
};
struct RectInt {
    std::int32_t x = 0;
    std::int32_t y = 0;
    std::int32_t width = 0;
    std::int32_t height = 0;
    constexpr bool operator==(const RectInt&) const = default;
};
struct BoundsInt {
    Vector3Int position;
    Vector3Int size;
    constexpr bool operator==(const BoundsInt&) const = default;
};

}  // namespace Engine
