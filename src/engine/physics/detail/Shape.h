#pragma once

#include "engine/physics/detail/Solids.h"
#include "engine/scene/Fwd.h"

namespace Engine {
class CollisionMesh;
}

namespace Engine::Detail {

/// What a collider is in the world: a solid, or a mesh at the place of a transform. Without either, nothing.
struct Shape {
    Solid solid;
    const CollisionMesh* mesh = nullptr;
    const Transform* meshPlace = nullptr;

    bool IsNothing() const { return !mesh && solid.core == Solid::Core::None; }
    Bounds GetBounds() const;
};

// As for solids. Meshes are met only from the front of their triangles.
bool Raycast(const Ray& ray, float length, const Shape& shape, Contact& contact);
bool Sweep(const Solid& moving, Vector3 direction, float length, const Shape& shape, Contact& contact);
/// Where a solid is deepest in the shape. False when they do not touch.
bool FindOverlap(const Solid& solid, const Shape& shape, Gap& gap);

bool Touch(const Solid& solid, const Shape& shape);
bool Touch(const Shape& a, const Shape& b);

}  // namespace Engine::Detail
