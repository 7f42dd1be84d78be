#pragma once

#include "engine/math/Quaternion.h"

namespace Engine {

struct Bounds;

/// Four columns of four floats, as shaders take them. The default is the identity.
/// Projections map the near plane to depth -1 and the far plane to 1, y up.
struct Matrix4x4 {
    Vector4 columns[4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

    static Matrix4x4 Translate(Vector3 offset);
    static Matrix4x4 Scale(Vector3 scale);
    static Matrix4x4 Compose(Vector3 position, Quaternion rotation, Vector3 scale);
    /// From the world into the space of a viewer who looks along +z.
    static Matrix4x4 LookAt(Vector3 eye, Vector3 target, Vector3 up = Vector3::Up());
    /// Vertical field of view in degrees.
    static Matrix4x4 Perspective(float fieldOfView, float aspect, float near, float far);
    static Matrix4x4 Orthographic(float left, float right, float bottom, float top, float near, float far);

    Matrix4x4 Inverse() const;
    Matrix4x4 Transposed() const;
    /// For matrices without projection.
    Vector3 Point(Vector3 point) const;
    Vector3 Direction(Vector3 direction) const;
    /// The smallest box around what a box becomes.
    Bounds Box(const Bounds& box) const;
    /// Divides by w.
    Vector3 ProjectedPoint(Vector3 point) const;

    Vector3 Position() const { return columns[3].Xyz(); }
    Quaternion Rotation() const;
    /// Lengths of the axes; x is negative for a mirrored matrix.
    Vector3 LossyScale() const;

    const float* Data() const { return &columns[0].x; }
    constexpr bool operator==(const Matrix4x4&) const = default;
};

Matrix4x4 operator*(const Matrix4x4& a, const Matrix4x4& b);
Vector4 operator*(const Matrix4x4& matrix, Vector4 vector);

}  // namespace Engine
