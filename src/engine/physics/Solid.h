#pragma once

#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"

namespace Engine {

/// A ball, capsule, box or triangle somewhere in the world: what queries are asked with, and what colliders
/// come down to. All are a core (a point, a line, a box, a triangle) with a radius around it.
struct Solid {
    enum class Core { None, Point, Line, Box, Triangle };

    static Solid Sphere(Vector3 center, float radius);
    /// The two ends are the centres of the round caps.
    static Solid Capsule(Vector3 start, Vector3 end, float radius);
    static Solid Box(Vector3 center, Vector3 halfSize, Quaternion rotation = {});
    static Solid Triangle(Vector3 a, Vector3 b, Vector3 c);

    Bounds GetBounds() const;

    Core core = Core::None;
    float radius = 0;
    /// Of a triangle, its first corner.
    Vector3 center;
    /// From the centre to the end of the line or to the sides of the box, which need not be at right angles;
    /// of a triangle, from its first corner to the other two. What a core does not need is zero.
    Vector3 axes[3];
};

}  // namespace Engine
