#include "engine/physics/MeshCollider.h"

#include "engine/physics/CollisionMesh.h"
#include "engine/physics/detail/Shape.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<MeshCollider> MeshCollider::type{
    "MeshCollider", Collider::type, {{"mesh", &MeshCollider::Mesh, &MeshCollider::SetMesh}}};

MeshCollider::MeshCollider() = default;
MeshCollider::~MeshCollider() = default;

void MeshCollider::SetMesh(const Ref<CollisionMesh>& newMesh) {
    mesh = newMesh;
    MarkChanged();
}

void MeshCollider::SetMesh(std::span<const Vector3> vertices, std::span<const int> indices) {
    SetMesh(New<CollisionMesh>(vertices, indices));
}

Detail::Shape MeshCollider::MakeShape() const {
    if (!mesh || mesh->IsEmpty()) return {};
    return {.solid = {}, .mesh = mesh.Get(), .meshPlace = GetTransform().Get()};
}

}  // namespace Engine
