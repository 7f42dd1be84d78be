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
    meshEnd = mesh ? mesh->GetLifetime().Token().OnCancelled([this] { MarkChanged(); }) : Subscription();
    MarkChanged();
}

void MeshCollider::SetMesh(std::span<const Vector3> vertices, std::span<const int> indices) {
    SetMesh(New<CollisionMesh>(vertices, indices));
}

Detail::Shape MeshCollider::MakeShape() const {
    Vector3 scale = GetTransform()->LossyScale();
    if (!mesh || mesh->IsEmpty() || scale.x * scale.y * scale.z == 0) return {};
    return {.solid = {}, .mesh = mesh.Get(), .meshPlace = GetTransform().Get()};
}

}  // namespace Engine
