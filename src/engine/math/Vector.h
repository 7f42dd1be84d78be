/*
 * Small value types for points, directions and colours of numbers, with the arithmetic the rest of
 * the maths is built on. The operators are free functions that take vectors by value and return
 * new ones, so nothing here holds state. The templates below them (compound assignment, Length,
 * Normalized, AreClose, Mix) are written once in terms of those operators and Dot, and work for a
 * type that has the ones they use.
 */
#pragma once

#include <cmath>

namespace Engine {

/// Vectors of two, three and four floats. `==` compares the numbers exactly; AreClose is what the eye
/// calls equal. Normalising a vector shorter than 1e-5 gives zero.
struct Vector2 {
    float x = 0;
    float y = 0;

    // Axis 0 is x and any other number is y; there is no range check. The larger vectors do the
    // same with their last component.
    constexpr float& operator[](int axis) { return axis == 0 ? x : y; }
    constexpr float operator[](int axis) const { return axis == 0 ? x : y; }
    constexpr bool operator==(const Vector2&) const = default;
};

struct Vector3 {
    float x = 0;
    float y = 0;
    float z = 0;

    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }

    constexpr Vector2 Xy() const { return {x, y}; }
    constexpr float& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : z; }
    constexpr bool operator==(const Vector3&) const = default;
};

struct Vector4 {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 0;

    constexpr Vector3 Xyz() const { return {x, y, z}; }
    constexpr float& operator[](int axis) { return axis == 0 ? x : axis == 1 ? y : axis == 2 ? z : w; }
    constexpr float operator[](int axis) const { return axis == 0 ? x : axis == 1 ? y : axis == 2 ? z : w; }
    constexpr bool operator==(const Vector4&) const = default;
};

constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
// Component by component, not a dot product: (2, 3) * (4, 5) is (8, 15).
constexpr Vector2 operator*(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
constexpr Vector2 operator*(Vector2 a, float k) { return {a.x * k, a.y * k}; }
constexpr Vector2 operator*(float k, Vector2 a) { return a * k; }
constexpr Vector2 operator/(Vector2 a, Vector2 b) { return {a.x / b.x, a.y / b.y}; }
constexpr Vector2 operator/(Vector2 a, float k) { return {a.x / k, a.y / k}; }
constexpr float Dot(Vector2 a, Vector2 b) { return a.x * b.x + a.y * b.y; }

constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr Vector3 operator*(Vector3 a, float k) { return {a.x * k, a.y * k, a.z * k}; }
constexpr Vector3 operator*(float k, Vector3 a) { return a * k; }
constexpr Vector3 operator/(Vector3 a, Vector3 b) { return {a.x / b.x, a.y / b.y, a.z / b.z}; }
constexpr Vector3 operator/(Vector3 a, float k) { return {a.x / k, a.y / k, a.z / k}; }
constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
/// Left-handed: Cross(right, up) is forward.
constexpr Vector3 Cross(Vector3 a, Vector3 b) {
    // Swapping a and b flips the sign, so the order decides which way a normal points. For right
    // (1, 0, 0) and up (0, 1, 0) just the last term is left: 1 * 1 - 0 * 0 = 1, which is forward.
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

constexpr Vector4 operator+(Vector4 a, Vector4 b) { return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w}; }
constexpr Vector4 operator-(Vector4 a, Vector4 b) { return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}; }
constexpr Vector4 operator*(Vector4 a, float k) { return {a.x * k, a.y * k, a.z * k, a.w * k}; }
constexpr float Dot(Vector4 a, Vector4 b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

// The return type doubles as a condition: the operator exists just where `a = a + b` compiles. A
// vector times a float can be assigned back to the vector, while a float `*=` a vector drops out,
// since the product is no float.
template <class V, class W>
constexpr auto operator+=(V& a, const W& b) -> decltype(a = a + b) {
    return a = a + b;
}
template <class V, class W>
constexpr auto operator-=(V& a, const W& b) -> decltype(a = a - b) {
    return a = a - b;
}
template <class V, class W>
constexpr auto operator*=(V& a, const W& b) -> decltype(a = a * b) {
    return a = a * b;
}
template <class V, class W>
constexpr auto operator/=(V& a, const W& b) -> decltype(a = a / b) {
    return a = a / b;
}

template <class V>
constexpr float SquaredLength(V a) {
    return Dot(a, a);
}
template <class V>
inline float Length(V a) {
    return std::sqrt(Dot(a, a));
}
template <class V>
inline float Distance(V a, V b) {
    return Length(a - b);
}
template <class V>
inline V Normalized(V a) {
    // The limit keeps rounding noise from being blown up into a direction. A NaN length fails the
    // comparison as well, so it too gives V().
    float length = Length(a);
    return length > 1e-5f ? a / length : V();
}
template <class V>
constexpr bool AreClose(V a, V b) {
    // Squared length against a squared limit, so vectors count as close below a distance of 1e-5
    // and no root is needed. The limit is absolute: near 1000 neighbouring floats lie about 6e-5
    // apart, so there the numbers have to be equal.
    return SquaredLength(a - b) < 1e-10f;
}

// NaN fails both comparisons and comes back as NaN.
constexpr float Clamp01(float t) { return t < 0 ? 0 : t > 1 ? 1 : t; }
/// Blends without clamping t.
template <class V>
constexpr V Mix(V a, V b, float t) {
    // From 2 to 4 with t = 1.5 this gives 2 + 2 * 1.5 = 5, past the end. At t = 1 the result may
    // differ from b by rounding.
    return a + (b - a) * t;
}

constexpr float pi = 3.14159265358979f;
constexpr float Radians(float degrees) { return degrees * (pi / 180); }
constexpr float Degrees(float radians) { return radians * (180 / pi); }

}  // namespace Engine
