#pragma once

#include "engine/physics/Fwd.h"
#include "engine/scene/Component.h"
#include "zelk/geometry/Fwd.h"

namespace Zelk {

/// Base of components that make a mesh from a few numbers. The renderer and the mesh collider of the object
/// show it from the first update on, and lose it with the component.
class MeshBuilderBase : public Component {
public:
    static const Type<MeshBuilderBase> type;

    /// The one that was made, otherwise what the renderer shows or, without a renderer, a copy of the
    /// collider's surface. Null where there is nothing.
    Ref<Mesh> GetMesh() const;
    /// Makes the mesh when there is none yet, and gives it to the renderer and the collider unless they have
    /// it.
    void CreateMesh();
    void DestroyMesh();
    /// Makes it anew, after the numbers have changed.
    void Validate();

protected:
    /// Replaces all that the mesh has.
    virtual void MakeMesh(Mesh& mesh) = 0;

    void OnStart() override { CreateMesh(); }
    void OnDestroy() override { DestroyMesh(); }

private:
    void GiveToCollider(MeshCollider& collider);

    Ref<Mesh> generatedMesh;
    Ref<CollisionMesh> generatedSurface;
};

}  // namespace Zelk
