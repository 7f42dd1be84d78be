#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/base/Type.h"
#include "engine/math/Shapes.h"
#include "engine/physics/Fwd.h"

namespace Engine {

/// Triangles sorted for quick search; large ones are sorted on another thread, and the first search may have
/// to wait for that. Made once and shared by all mesh colliders of that form; never changes. The front of a
/// triangle is where its corners run clockwise. Everything is in the mesh's own space.
class CollisionMesh final : public Object {
public:
    static const Type<CollisionMesh> type;

    /// Three indices for each triangle. Throws when one leads beyond the vertices.
    CollisionMesh(std::span<const Vector3> vertices, std::span<const int> indices);
    ~CollisionMesh() override;

    bool IsEmpty() const { return !search; }
    const Bounds& GetBounds() const { return bounds; }
    // What it was made of.
    std::span<const Vector3> Vertices() const;
    std::span<const int> Indices() const;

    /// The first front between two points: how far along the way, from 0 to 1, and its normal.
    bool Raycast(Vector3 from, Vector3 to, float& fraction, Vector3& normal) const;
    /// Adds all triangles that touch the box, and perhaps a few beside it.
    void FindTriangles(const Bounds& box, std::vector<Solid>& found) const;

private:
    struct Search;

    Bounds bounds;
    std::shared_ptr<Search> search;  // Null without triangles.
};

}  // namespace Engine
