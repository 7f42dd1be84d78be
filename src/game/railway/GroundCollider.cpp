/*
 * Walks through the renderers of its object and below, inactive ones included, and gives each one
 * with a mesh but no MeshCollider a collider of its own.
 */
#include "game/railway/GroundCollider.h"

#include "engine/graphics/Mesh.h"
#include "engine/physics/CollisionMesh.h"
#include "engine/physics/MeshCollider.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"

using namespace Engine;

const Type<GroundCollider> GroundCollider::type{"GroundCollider", Component::type};

void GroundCollider::OnCreate() {
    // What lies below is not active yet.
    for (const Ref<MeshRenderer>& shown : GetSceneObject()->GetComponentsInChildren<MeshRenderer>(true)) {
        // Copies bring theirs along.
        if (!shown->GetMesh() || shown->GetSceneObject()->TryGetComponent<MeshCollider>()) continue;
        const Mesh& mesh = shown->FarMesh() ? *shown->FarMesh() : *shown->GetMesh();
        std::vector<int> indices;
        // The collider takes a single list of triangles. All pieces index the same positions, so
        // their lists can be joined without an offset.
        for (int i = 0; i < mesh.SubMeshCount(); i++) {
            std::vector<int> piece = mesh.Indices(i);
            indices.insert(indices.end(), piece.begin(), piece.end());
        }
        shown->GetSceneObject()->AddComponent<MeshCollider>()->SetMesh(mesh.Positions(), indices);
    }
}
