#pragma once

#include <cstdint>
#include <string_view>

#include "engine/math/Vector.h"

namespace Engine {

/// Display-encoded colour, 0 to 1, as textures, vertices and the UI hold it.
struct Color {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    static constexpr Color White() { return {1, 1, 1, 1}; }
    static constexpr Color Black() { return {0, 0, 0, 1}; }
    static constexpr Color Clear() { return {0, 0, 0, 0}; }
    /// 0xRRGGBB, opaque.
    static constexpr Color Hex(std::uint32_t rgb) {
        return {float(rgb >> 16 & 255) / 255, float(rgb >> 8 & 255) / 255, float(rgb & 255) / 255, 1};
    }

    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    constexpr Vector4 ToVector() const { return {r, g, b, a}; }
    constexpr bool operator==(const Color&) const = default;
};

constexpr Color operator*(Color a, Color b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }
constexpr Color Mix(Color a, Color b, float t) {
    return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, a.a + (b.a - a.a) * t};
}

/// The same in four bytes. Conversion clamps and rounds ties to even.
struct Color32 {
    std::uint8_t r = 255;
    std::uint8_t g = 255;
    std::uint8_t b = 255;
    std::uint8_t a = 255;

    constexpr Color32() = default;
    constexpr Color32(std::uint8_t r, std::uint8_t g, std::uint8_t b, std::uint8_t a = 255)
        : r(r), g(g), b(b), a(a) {}
    explicit Color32(Color color);

    constexpr operator Color() const { return {r / 255.f, g / 255.f, b / 255.f, a / 255.f}; }
    constexpr bool operator==(const Color32&) const = default;
};

/// "#RRGGBB" or, with alpha, "#RRGGBBAA". False for anything else, and then the colour stays.
bool ParseColor(std::string_view text, Color& color);

/// Between display-encoded values and amounts of light, per channel; alpha stays.
Color ToLinear(Color encoded);
Color ToEncoded(Color linear);

}  // namespace Engine
