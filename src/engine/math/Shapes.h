#pragma once

#include "engine/math/Vector.h"

namespace Engine {

/// Rectangle by its lower left corner and size.
struct Rect {
    float x = 0;
    float y = 0;
    float width = 0;
    float height = 0;

    static constexpr Rect FromCorners(Vector2 min, Vector2 max) {
        return {min.x, min.y, max.x - min.x, max.y - min.y};
    }

    constexpr Vector2 Min() const { return {x, y}; }
    constexpr Vector2 Max() const { return {x + width, y + height}; }
    constexpr Vector2 Size() const { return {width, height}; }
    constexpr Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    /// The right and top edge are outside.
    constexpr bool Contains(Vector2 point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    constexpr bool operator==(const Rect&) const = default;
};

/// Box along the axes.
struct Bounds {
    Vector3 center;
    Vector3 extents;

    static constexpr Bounds FromCorners(Vector3 min, Vector3 max) {
        return {(min + max) / 2, (max - min) / 2};
    }

    constexpr Vector3 Min() const { return center - extents; }
    constexpr Vector3 Max() const { return center + extents; }
    constexpr Vector3 Size() const { return extents * 2; }
    void Encapsulate(Vector3 point);
    void Encapsulate(const Bounds& other);
    bool Contains(Vector3 point) const;
    float SquaredDistance(Vector3 point) const;
    constexpr bool operator==(const Bounds&) const = default;
};

struct Ray {
    Vector3 origin;
    Vector3 direction;

    constexpr Vector3 At(float distance) const { return origin + direction * distance; }
};

/// The points p with Dot(normal, p) + distance = 0.
struct Plane {
    Vector3 normal = Vector3::Up();
    float distance = 0;

    static constexpr Plane Through(Vector3 point, Vector3 normal) { return {normal, -Dot(normal, point)}; }

    constexpr float SignedDistance(Vector3 point) const { return Dot(normal, point) + distance; }
    /// False when the ray runs along the plane or the plane lies behind its origin.
    bool Raycast(const Ray& ray, float& distanceAlongRay) const;
};

}  // namespace Engine
