#include "engine/rendering/MeshRenderer.h"

#include "engine/assets/Assets.h"
#include "engine/graphics/Mesh.h"

namespace Engine {

const Type<MeshRenderer> MeshRenderer::type{"MeshRenderer",
                                            Renderer::type,
                                            {
                                                {"mesh", &MeshRenderer::mesh},
                                                {"farMesh", &MeshRenderer::farMesh},
                                            }};

void MeshRenderer::SetMesh(const Ref<Mesh>& newMesh, const Ref<Mesh>& newFarMesh) {
    mesh = newMesh;
    farMesh = newFarMesh;
}

Ref<Mesh> MeshRenderer::MeshFor(float metre) const {
    // Views from the street stay at about 50,000 triangles. Far meshes leave out what is smaller than half a
    // metre: there, 18 pixels of a screen 720 high.
    constexpr float enough = 1 / 20.f;
    bool isFar = forcedLevel < 0 ? metre < enough : forcedLevel > 0;
    return isFar && farMesh ? farMesh : mesh;
}

Bounds MeshRenderer::WorldBounds() const {
    const Matrix4x4& place = GetTransform()->LocalToWorld();
    if (!mesh) return {place.Position(), {}};
    return place.Box(mesh->GetBounds());
}

void MeshRenderer::OnCreate() {
    if (SharedMaterials().empty()) SetSharedMaterials({Assets::TryLoad<Material>("Toy")});
}

}  // namespace Engine
