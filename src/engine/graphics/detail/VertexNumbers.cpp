/*
 * Turns packed vertex data back into floats on the processor, for any of the listed formats. A
 * caller first asks TryFind where an attribute starts and how far apart vertices are, then passes
 * the address of one element to ReadNumbers, which decodes it number by number. Nothing is kept
 * between calls.
 */
#include "engine/graphics/detail/VertexNumbers.h"

#include <cmath>
#include <cstring>
#include <limits>

namespace Engine::Detail {
namespace {

// Subnormals have no hidden leading bit, so they scale the bare mantissa by 2^-24; others add 1024
// for it. 0x3C00 has exponent 15 and mantissa 0, giving 1024 * 2^-10 = 1.
float HalfToFloat(std::uint16_t half) {
    int exponent = half >> 10 & 31, mantissa = half & 1023;
    float value = exponent == 0    ? std::ldexp(float(mantissa), -24)
                  : exponent == 31 ? (mantissa ? std::numeric_limits<float>::quiet_NaN()
                                               : std::numeric_limits<float>::infinity())
                                   : std::ldexp(float(mantissa + 1024), exponent - 25);
    return half & 0x8000 ? -value : value;
}

// Copies the bytes because an element may lie at an address not aligned for T. The place counts
// values of T, not bytes.
template <class T>
T At(const std::byte* from, int place) {
    T value;
    std::memcpy(&value, from + place * sizeof(T), sizeof value);
    return value;
}

// Signed types reach one step further below zero than above: -128 / 127 is about -1.008 and is
// held at -1.
template <class T>
float Fraction(const std::byte* from, int place) {
    return std::max(float(At<T>(from, place)) / float(std::numeric_limits<T>::max()), -1.f);
}

float ReadNumber(const std::byte* from, VertexFormat format, int place) {
    switch (format) {
        case VertexFormat::Float32:
            return At<float>(from, place);
        case VertexFormat::Float16:
            return HalfToFloat(At<std::uint16_t>(from, place));
        case VertexFormat::UNorm8:
            return Fraction<std::uint8_t>(from, place);
        case VertexFormat::SNorm8:
            return Fraction<std::int8_t>(from, place);
        case VertexFormat::UNorm16:
            return Fraction<std::uint16_t>(from, place);
        case VertexFormat::SNorm16:
            return Fraction<std::int16_t>(from, place);
        case VertexFormat::UInt8:
            return At<std::uint8_t>(from, place);
        case VertexFormat::SInt8:
            return At<std::int8_t>(from, place);
        case VertexFormat::UInt16:
            return At<std::uint16_t>(from, place);
        case VertexFormat::SInt16:
            return At<std::int16_t>(from, place);
        case VertexFormat::UInt32:
            return float(At<std::uint32_t>(from, place));
        case VertexFormat::SInt32:
            return float(At<std::int32_t>(from, place));
        case VertexFormat::SNorm10: {
            // The sign bit of each part is moved to the top and back.
            std::int32_t packed = At<std::int32_t>(from, 0);
            if (place == 3) return std::max(float(packed >> 30), -1.f);
            // For place 1 the shift is 12, which brings bits 10 to 19 to the top; shifting back by
            // 22 then spreads their sign.
            std::int32_t part = std::int32_t(std::uint32_t(packed) << (22 - 10 * place)) >> 22;
            return std::max(float(part) / 511, -1.f);
        }
    }
    return 0;
}

}  // namespace

int Stride(std::span<const VertexElement> layout, int stream) {
    int stride = 0;
    for (const VertexElement& element : layout)
        if (element.stream == stream) stride += element.Size();
    return stride;
}

// Elements lie in their stream in layout order, so the offset is the sum of the earlier ones of
// that same stream. An attribute that is absent gives a place that tests false.
VertexPlace TryFind(std::span<const VertexElement> layout, VertexAttribute attribute) {
    int offsets[vertexStreamCount] = {};
    for (const VertexElement& element : layout) {
        if (element.attribute == attribute)
            return {&element, offsets[element.stream], Stride(layout, element.stream)};
        offsets[element.stream] += element.Size();
    }
    return {};
}

Vector4 ReadNumbers(const std::byte* from, const VertexElement& element) {
    float numbers[] = {0, 0, 0, 1};
    for (int i = 0; i < element.dimension; i++) numbers[i] = ReadNumber(from, element.format, i);
    return {numbers[0], numbers[1], numbers[2], numbers[3]};
}

}  // namespace Engine::Detail
