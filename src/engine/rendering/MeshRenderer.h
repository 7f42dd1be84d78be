#pragma once

#include "engine/rendering/Renderer.h"

namespace Engine {

/// Shows a mesh, and a simpler one from afar. Without materials of its own it looks like a toy.
class MeshRenderer final : public Renderer {
public:
    static const Type<MeshRenderer> type;

    const Ref<Mesh>& GetMesh() const { return mesh; }
    /// Shown at every distance until there is a far one.
    void SetMesh(const Ref<Mesh>& newMesh, const Ref<Mesh>& newFarMesh = nullptr);
    /// Null where the near one serves for the distance, too.
    const Ref<Mesh>& FarMesh() const { return farMesh; }

    Ref<Mesh> DrawnMesh() const override { return mesh; }
    Ref<Mesh> MeshFor(float metre) const override;
    Bounds WorldBounds() const override;

    /// 0 shows the near mesh at every distance, 1 the far one, -1 whichever serves.
    int forcedLevel = -1;

private:
    void OnCreate() override;

    // Saved.
    Ref<Mesh> mesh;
    Ref<Mesh> farMesh;
};

}  // namespace Engine
