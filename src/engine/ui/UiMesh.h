#pragma once

#include "engine/ui/Graphic.h"

namespace Engine {

/// A toy among the pictures: a mesh that is drawn in its turn, above what comes before it and below what
/// comes later. Stands at its object's pivot, turned and scaled with it.
class UiMesh final : public Graphic {
public:
    static const Type<UiMesh> type;

    const Ref<Mesh>& GetMesh() const { return mesh; }
    void SetMesh(const Ref<Mesh>& newMesh);

private:
    void Populate(MeshBuffer&) override {}
    Ref<Mesh> OwnMesh() const override { return mesh; }

    Ref<Mesh> mesh;  // Saved.
};

}  // namespace Engine
