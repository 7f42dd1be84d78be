#pragma once

#include "engine/math/Vector.h"

namespace Engine {

/// A rotation. Angles are in degrees, clockwise when one looks along the axis: yaw +90 turns forward to
/// right, positive pitch looks down. Euler angles turn by z, then x, then y, and read back as 0 to 360.
struct Quaternion {
    float x = 0;
    float y = 0;
    float z = 0;
    float w = 1;

    static Quaternion Euler(Vector3 degrees);
    static Quaternion AngleAxis(float degrees, Vector3 axis);
    /// Turns forward to `forward` with `up` as far up as possible. A zero `forward` gives no rotation.
    static Quaternion LookRotation(Vector3 forward, Vector3 up = Vector3::Up());
    /// The shortest turn from one direction to another.
    static Quaternion FromTo(Vector3 from, Vector3 to);

    Vector3 ToEuler() const;
    Quaternion Inverse() const;

    constexpr bool operator==(const Quaternion&) const = default;
};

/// First b, then a.
Quaternion operator*(Quaternion a, Quaternion b);
Vector3 operator*(Quaternion rotation, Vector3 point);

Quaternion Normalized(Quaternion rotation);
float Dot(Quaternion a, Quaternion b);
/// Degrees between two rotations, 0 to 180.
float Angle(Quaternion a, Quaternion b);
/// The short way round; t is clamped to 0 to 1.
Quaternion Slerp(Quaternion a, Quaternion b, float t);
/// Turns from a toward b by at most `degrees`.
Quaternion RotateTowards(Quaternion a, Quaternion b, float degrees);

}  // namespace Engine
