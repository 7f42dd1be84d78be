/*
 * Keeps the mesh that the graphic draws; a new one marks the material part dirty.
 */
#include "engine/ui/UiMesh.h"

#include "engine/graphics/Mesh.h"

namespace Engine {

const Type<UiMesh> UiMesh::type{"UiMesh", Graphic::type, {{"mesh", &UiMesh::GetMesh, &UiMesh::SetMesh}}};

void UiMesh::SetMesh(const Ref<Mesh>& newMesh) {
    mesh = newMesh;
    MarkDirty(GraphicPart::Material);
}

}  // namespace Engine
