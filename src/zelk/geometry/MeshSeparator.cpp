/*
 * Cuts the meshes of an object and its children along the plane through `target`, at right angles
 * to its up axis, and makes an object of each piece on the lower side. Separate finds the
 * renderers and cuts with one shared MeshCutter, SepMesh wraps each piece, and DrawGizmos shows
 * where the plane lies. The renderers keep their own meshes. Separate needs `target` to be set.
 */
#include "zelk/geometry/MeshSeparator.h"

#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "zelk/debug/DebugDrawExt.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/geometry/MeshCutter.h"

namespace Zelk {

const Type<MeshSeparator> MeshSeparator::type{"Zelk::MeshSeparator",
                                              Component::type,
                                              {{"mat", &MeshSeparator::mat},
                                               {"target", &MeshSeparator::target},
                                               {"DrawGizmos", &MeshSeparator::DrawGizmos, OnDrawGizmos{}}}};

/// A part of the plane of the cut.
void MeshSeparator::DrawGizmos() {
    if (!target) return;
    GizmosDraw gizmos{Color::Hex(0xFF0000)};
    gizmos.Begin(target->LocalToWorld());
    DebugDrawExt::DrawWirePlane(gizmos, {}, {4, 4});
    gizmos.End();
}

std::vector<Ref<SceneObject>> MeshSeparator::Separate() {
    MeshCutter cutter;
    std::vector<Ref<SceneObject>> halves;
    for (const Ref<MeshRenderer>& renderer : GetSceneObject()->GetComponentsInChildren<MeshRenderer>()) {
        if (!renderer->GetMesh()) continue;
        // The `return` inside leaves only this renderer, and the loop goes on with the next.
        Log::Guard(renderer->NameInLog(), [&] {
            const Ref<Transform>& source = renderer->GetTransform();
            // The plane is worked out anew for each renderer, since a cut takes place in the space
            // of its mesh.
            Plane blade = MeshCutter::CalcPlane(source, target->Position(), target->Up());
            Ref<Mesh> lower = cutter.Cut(renderer->GetMesh(), blade).second;
            if (!lower) return;
            const std::vector<Ref<Material>>& materials = renderer->SharedMaterials();
            halves.push_back(SepMesh(lower, materials.empty() ? nullptr : materials.front(), source));
        });
    }
    return halves;
}

Ref<SceneObject> MeshSeparator::SepMesh(const Ref<Mesh>& mesh, const Ref<Material>& firstMaterial,
                                        const Ref<Transform>& source) const {
    // As a child of its source the piece needs no pose of its own. A later Separate finds it among
    // the children too.
    Ref<SceneObject> object = SceneObject::Create("Mesh", source);
    Ref<MeshRenderer> renderer = object->AddComponent<MeshRenderer>();
    renderer->SetMesh(mesh);
    // The order follows the parts of the mesh: first the old surface, then the cut faces.
    renderer->SetSharedMaterials({firstMaterial, mat});
    return object;
}

}  // namespace Zelk
