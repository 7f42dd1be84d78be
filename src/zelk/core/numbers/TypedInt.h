#pragma once

#include <compare>
#include <cstdint>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// A number of one kind that cannot be mistaken for one of another: `using RowId = TypedInt<struct Row>;`
/// Wraps around at its ends.
template <class T>
struct TypedInt {
    std::int32_t value = 0;

    constexpr TypedInt() = default;
    constexpr explicit TypedInt(std::int32_t v) : value(v) {}

    constexpr TypedInt& operator++() { return *this = *this + 1; }
    constexpr TypedInt& operator--() { return *this = *this - 1; }
    constexpr auto operator<=>(const TypedInt&) const = default;

    friend constexpr TypedInt operator+(TypedInt a, TypedInt b) { return a + b.value; }
    friend constexpr TypedInt operator-(TypedInt a, TypedInt b) { return a - b.value; }
    friend constexpr TypedInt operator+(TypedInt a, std::int32_t b) {
        return TypedInt(std::int32_t(std::uint32_t(a.value) + std::uint32_t(b)));
    }
    friend constexpr TypedInt operator-(TypedInt a, std::int32_t b) {
        return TypedInt(std::int32_t(std::uint32_t(a.value) - std::uint32_t(b)));
    }
};

}  // namespace Zelk
