/*
 * Makes one mesh, fills it through MakeMesh and gives it to the renderer and the collider of the
 * same object. The renderer holds the mesh itself, while the collider is handed positions and
 * indices and has a surface of its own, which is remembered to tell later whether it is still in
 * place. Both are emptied before the mesh is destroyed.
 */
#include "zelk/geometry/MeshBuilderBase.h"

#include "engine/graphics/Mesh.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "zelk/debug/MemberMarks.h"

namespace Zelk {

const Type<MeshBuilderBase> MeshBuilderBase::type{
    "Zelk::MeshBuilderBase", Component::type, {{"Validate", &MeshBuilderBase::Validate, OnValidateEditor{}}}};

Ref<Mesh> MeshBuilderBase::GetMesh() const {
    if (generatedMesh) return generatedMesh;
    // A renderer decides even when it shows nothing; the collider is then not asked.
    if (auto renderer = GetSceneObject()->TryGetComponent<MeshRenderer>()) return renderer->GetMesh();
    auto collider = GetSceneObject()->TryGetComponent<MeshCollider>();
    if (!collider || !collider->Mesh()) return nullptr;
    Ref<Mesh> mesh = New<Mesh>("Surface");
    mesh->Set(VertexAttribute::Position, collider->Mesh()->Vertices());
    mesh->SetTriangles(collider->Mesh()->Indices());
    return mesh;
}

void MeshBuilderBase::CreateMesh() {
    bool isFilled = false;
    // Fills the mesh at most once per call, and not at all when neither component needs it.
    auto fill = [&] {
        if (!std::exchange(isFilled, true)) MakeMesh(*generatedMesh);
    };
    if (!generatedMesh) {
        const std::string& name = GetType().Name();
        generatedMesh = New<Mesh>(name.substr(name.rfind(':') + 1));
    }
    Ref<MeshRenderer> renderer = GetSceneObject()->TryGetComponent<MeshRenderer>();
    if (renderer && renderer->GetMesh() != generatedMesh) {
        fill();
        renderer->SetMesh(generatedMesh);
    }
    Ref<MeshCollider> collider = GetSceneObject()->TryGetComponent<MeshCollider>();
    // Without the first test, a collider with no surface would pass for one that has ours, as both
    // are null.
    if (collider && (!generatedSurface || collider->Mesh() != generatedSurface)) {
        fill();
        GiveToCollider(*collider);
    }
}

void MeshBuilderBase::Validate() {
    if (!generatedMesh) return CreateMesh();
    // The mesh object stays the same, so the renderer need not be given it again, but the collider
    // must.
    MakeMesh(*generatedMesh);
    if (Ref<MeshCollider> collider = GetSceneObject()->TryGetComponent<MeshCollider>())
        GiveToCollider(*collider);
}

void MeshBuilderBase::GiveToCollider(MeshCollider& collider) {
    collider.SetMesh(generatedMesh->Positions(), generatedMesh->Indices());
    generatedSurface = collider.Mesh();
}

void MeshBuilderBase::DestroyMesh() {
    if (!generatedMesh) return;
    if (Ref<MeshRenderer> renderer = GetSceneObject()->TryGetComponent<MeshRenderer>())
        renderer->SetMesh(nullptr);
    if (Ref<MeshCollider> collider = GetSceneObject()->TryGetComponent<MeshCollider>())
        collider->SetMesh(nullptr);
    DestroyNow(generatedMesh);
    generatedSurface = nullptr;
}

}  // namespace Zelk
