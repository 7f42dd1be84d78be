#pragma once

#include <span>

#include "engine/base/Subscription.h"
#include "engine/physics/Collider.h"

namespace Engine {

/// The surface of a mesh, without an inside. For what stands still or has an unusual form; a few boxes are
/// quicker.
class MeshCollider final : public Collider {
public:
    static const Type<MeshCollider> type;
    MeshCollider();
    ~MeshCollider() override;

    const Ref<CollisionMesh>& Mesh() const { return mesh; }
    /// Copies of the collider share it. With null, nothing can touch the collider.
    void SetMesh(const Ref<CollisionMesh>& newMesh);
    /// Makes a mesh of its own: three indices for each triangle, clockwise from the front.
    void SetMesh(std::span<const Vector3> vertices, std::span<const int> indices);

private:
    Detail::Shape MakeShape() const override;

    // Saved.
    Ref<CollisionMesh> mesh;

    // This run only.
    Subscription meshEnd;
};

}  // namespace Engine
