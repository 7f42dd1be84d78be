#include "engine/physics/Solid.h"

#include <algorithm>

namespace Engine {

Solid Solid::Sphere(Vector3 center, float radius) {
    return {.core = Core::Point, .radius = radius, .center = center, .axes = {}};
}

Solid Solid::Capsule(Vector3 start, Vector3 end, float radius) {
    if (Distance(start, end) < 1e-5f) return Sphere(start, radius);
    return {.core = Core::Line, .radius = radius, .center = (start + end) / 2, .axes = {(end - start) / 2}};
}

Solid Solid::Box(Vector3 center, Vector3 halfSize, Quaternion rotation) {
    return {.core = Core::Box,
            .center = center,
            .axes = {rotation * Vector3{halfSize.x, 0, 0}, rotation * Vector3{0, halfSize.y, 0},
                     rotation * Vector3{0, 0, halfSize.z}}};
}

Solid Solid::Triangle(Vector3 a, Vector3 b, Vector3 c) {
    return {.core = Core::Triangle, .center = a, .axes = {b - a, c - a}};
}

Bounds Solid::GetBounds() const {
    Vector3 min = center, max = center;
    for (int i = 0; i < 3; i++) {
        if (core == Core::Triangle) {
            min[i] += std::min({0.f, axes[0][i], axes[1][i]});
            max[i] += std::max({0.f, axes[0][i], axes[1][i]});
        } else {
            float reach = std::abs(axes[0][i]) + std::abs(axes[1][i]) + std::abs(axes[2][i]);
            min[i] -= reach;
            max[i] += reach;
        }
    }
    Vector3 around = Vector3::One() * radius;
    return Bounds::FromCorners(min - around, max + around);
}

}  // namespace Engine
