#pragma once

#include "engine/physics/Solid.h"

// How solids meet each other and rays. Directions have the length 1.

namespace Engine::Detail {

/// Between a solid and another one.
struct Gap {
    /// Negative when they overlap.
    float distance = 0;
    /// From the other toward the solid.
    Vector3 normal;
    /// On the other's surface.
    Vector3 point;
};

/// Where a ray or a solid on its way comes upon something.
struct Contact {
    float distance = 0;
    Vector3 point;
    /// Of the surface that was met.
    Vector3 normal;
};

/// Where a ray is in a box: from `enter` to `leave`, never before 0. False when it passes by.
bool Clip(const Ray& ray, const Bounds& box, float& enter, float& leave);

/// For balls, capsules and boxes. False also when the ray starts inside.
bool Raycast(const Ray& ray, float length, const Solid& solid, Contact& contact);

Gap Measure(const Solid& solid, const Solid& other);
/// The quicker question.
bool Touch(const Solid& solid, const Solid& other);

/// What touches already is met at distance 0, unless the two part.
bool Sweep(const Solid& moving, Vector3 direction, float length, const Solid& other, Contact& contact);

}  // namespace Engine::Detail
