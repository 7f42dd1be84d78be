#pragma once

#include <bit>
#include <cstdint>
#include <functional>

#include "engine/math/Color.h"
#include "engine/math/Integers.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

namespace Detail {

// Whatever is made of up to four floats is compared and hashed as four.
constexpr Vector4 FourFloats(float v) { return {v, 0, 0, 0}; }
constexpr Vector4 FourFloats(Vector2 v) { return {v.x, v.y, 0, 0}; }
constexpr Vector4 FourFloats(Vector3 v) { return {v.x, v.y, v.z, 0}; }
constexpr Vector4 FourFloats(Vector4 v) { return v; }
constexpr Vector4 FourFloats(Quaternion v) { return {v.x, v.y, v.z, v.w}; }
constexpr Vector4 FourFloats(Color v) { return v.ToVector(); }
constexpr Vector4 FourFloats(Rect v) { return {v.x, v.width, v.y, v.height}; }

template <class T>
constexpr std::nullptr_t FourFloats(const T&) {
    return nullptr;
}
template <class T>
constexpr bool isMadeOfFloats = std::is_same_v<decltype(FourFloats(std::declval<const T&>())), Vector4>;

constexpr std::int32_t MixHashes(std::int32_t x, std::int32_t y, std::int32_t z = 0, std::int32_t w = 0) {
    return x ^ (y << 2) ^ (z >> 2) ^ (w >> 1);
}
constexpr std::int32_t HashOf(float v) {
    return v == 0 ? 0 : v != v ? 0x7F800000 : std::bit_cast<std::int32_t>(v);
}
constexpr std::int32_t HashOf(Vector4 v) {
    return MixHashes(HashOf(v.x), HashOf(v.y), HashOf(v.z), HashOf(v.w));
}

constexpr std::int32_t HashOfParts(const Bounds& v) {
    return MixHashes(HashOf(FourFloats(v.center)), HashOf(FourFloats(v.extents)));
}
constexpr std::int32_t HashOfParts(Color32 v) { return MixHashes(v.a, v.r, v.g, v.b); }
constexpr std::int32_t HashOfParts(Vector2Int v) { return MixHashes(v.x, v.y); }
constexpr std::int32_t HashOfParts(Vector3Int v) { return MixHashes(v.x, v.y, v.z); }
constexpr std::int32_t HashOfParts(RangeInt v) { return MixHashes(v.start, v.length); }
constexpr std::int32_t HashOfParts(RectInt v) { return MixHashes(v.x, v.width, v.y, v.height); }
constexpr std::int32_t HashOfParts(const BoundsInt& v) {
    return MixHashes(HashOfParts(v.position), HashOfParts(v.size));
}

}  // namespace Detail

/// Tells whether a value has changed. Numbers are compared exactly, except that NaN equals itself, or it
/// would count as a change for ever. (A box with a NaN does.) Equal values have equal hash codes.
template <class T>
struct DefaultEqualityComparer {
    bool Equals(const T& a, const T& b) const {
        auto same = [](auto x, auto y) { return x == y || (x != x && y != y); };
        if constexpr (Detail::isMadeOfFloats<T>) {
            Vector4 v = Detail::FourFloats(a), w = Detail::FourFloats(b);
            return same(v.x, w.x) && same(v.y, w.y) && same(v.z, w.z) && same(v.w, w.w);
        } else if constexpr (std::is_floating_point_v<T>) {
            return same(a, b);
        } else {
            return a == b;
        }
    }
    std::int32_t GetHashCode(const T& value) const {
        using namespace Detail;
        if constexpr (isMadeOfFloats<T>)
            return HashOf(FourFloats(value));
        else if constexpr (requires { HashOfParts(value); })
            return HashOfParts(value);
        else
            return std::int32_t(std::hash<T>()(value));
    }
};

namespace EqualityComparer {
/// `EqualityComparer::GetDefault<Color>().Equals(before, now)`
template <class T>
constexpr DefaultEqualityComparer<T> GetDefault() {
    return {};
}
}  // namespace EqualityComparer

}  // namespace Zelk
