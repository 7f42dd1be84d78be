#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/base/Object.h"
#include "engine/math/Vector.h"
#include "zelk/core/numbers/MathUtil.h"

namespace Zelk {

/// Width and height in whole pixels: of targets, photos and films. Results of divisions and of factors with a
/// fraction are cut off.
struct Size2D {
    static const Type<Size2D> type;

    std::int32_t width = 0;
    std::int32_t height = 0;

    constexpr Size2D() = default;
    constexpr Size2D(std::int32_t width, std::int32_t height) : width(width), height(height) {}
    constexpr Size2D(float width, float height)
        : width(MathUtil::TruncateToInt(width)), height(MathUtil::TruncateToInt(height)) {}
    constexpr explicit Size2D(Vector2 v) : Size2D(v.x, v.y) {}

    constexpr Vector2 ToVector() const { return {float(width), float(height)}; }
    constexpr Vector2 Center() const { return ToVector() * 0.5f; }
    constexpr std::int32_t MaxElement() const { return std::max(width, height); }
    constexpr std::int32_t MinElement() const { return std::min(width, height); }
    constexpr float AspectWH() const { return float(width) / float(height); }
    constexpr float AspectHW() const { return float(height) / float(width); }

    /// Rounded up to multiples of these powers of two.
    constexpr Size2D Aligned(std::int32_t w, std::int32_t h) const {
        return {(width + w - 1) & -w, (height + h - 1) & -h};
    }
    /// The largest size of that shape that has room inside.
    Size2D AdjustedAspectInnerMaxSize(float aspectWH) const;
    /// Scaled down until the longer side is no longer than this.
    Size2D AdjustedMaxSize(std::int32_t size) const;
    /// Scaled down in steps of a hundredth until it has no more pixels than this.
    Size2D AdjustedMaxPixels(std::int32_t pixelNum) const;

    constexpr bool operator==(const Size2D&) const = default;
    constexpr std::int32_t GetHashCode() const {
        return std::int32_t(std::uint32_t(width) ^ std::uint32_t(height) * 31);
    }
};

constexpr Size2D operator+(Size2D a, Size2D b) { return {a.width + b.width, a.height + b.height}; }
constexpr Size2D operator-(Size2D a, Size2D b) { return {a.width - b.width, a.height - b.height}; }
constexpr Size2D operator+(Size2D a, std::int32_t b) { return {a.width + b, a.height + b}; }
constexpr Size2D operator-(Size2D a, std::int32_t b) { return {a.width - b, a.height - b}; }
constexpr Size2D operator*(Size2D a, std::int32_t factor) { return {a.width * factor, a.height * factor}; }
constexpr Size2D operator/(Size2D a, std::int32_t factor) { return {a.width / factor, a.height / factor}; }
constexpr Size2D operator*(Size2D a, Vector2 factor) { return Size2D(a.ToVector() * factor); }
constexpr Size2D operator/(Size2D a, Vector2 factor) { return Size2D(a.ToVector() / factor); }
constexpr Size2D operator*(Size2D a, float factor) { return Size2D(a.ToVector() * factor); }
constexpr Size2D operator/(Size2D a, float factor) { return Size2D(a.ToVector() / factor); }

}  // namespace Zelk

template <>
struct std::hash<Zelk::Size2D> {
    std::size_t operator()(Zelk::Size2D size) const { return std::size_t(size.GetHashCode()); }
};
