#include "game/railway/TrainInnerBounds.h"

#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/SceneObject.h"
#include "zelk/debug/GizmosDraw.h"
#include "zelk/debug/MemberMarks.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

const Type<TrainInnerBounds> TrainInnerBounds::type{
    "TrainInnerBounds",
    Component::type,
    {{"boundsCenter", &TrainInnerBounds::boundsCenter},
     {"boundsSize", &TrainInnerBounds::boundsSize},
     {"outerOnly", &TrainInnerBounds::outerOnly},
     {"DrawGizmos", &TrainInnerBounds::DrawGizmos, OnDrawGizmos{}}}};
const Type<TrainInnerMeshMark> TrainInnerMeshMark::type{"TrainInnerMeshMark", Component::type};
const Type<TrainInnerMesh> TrainInnerMesh::type{"TrainInnerMesh", Component::type};

namespace {

constexpr std::string_view originalPath = "/^QRN.*$";

bool Intersect(const Bounds& a, const Bounds& b) {
    Vector3 distance = a.center - b.center, reach = a.extents + b.extents;
    return std::abs(distance.x) <= reach.x && std::abs(distance.y) <= reach.y &&
           std::abs(distance.z) <= reach.z;
}

void ShowAll(const Ref<SceneObject>& object) {
    if (!object) return;
    for (const Ref<SceneObject>& part : DescendantsWithSelfListPool(object)) part->SetActive(true);
}

}  // namespace

void TrainInnerBounds::OnCreate() {
    if (Ref<SceneObject> original = TryFind(this, originalPath)) original->SetActive(false);
    for (std::string_view name : {"OuterMeshes", "InnerMeshes"}) ShowAll(Child(GetSceneObject(), name));
}

void TrainInnerBounds::Apply() { MarkInnerMeshes(); }

void TrainInnerBounds::TranslateZ(float z) {
    boundsCenter.z += z;
    MarkInnerMeshes();
}

void TrainInnerBounds::MarkInnerMeshes() {
    Ref<SceneObject> meshes = TryFind(this, originalPath);
    if (!meshes) return;
    Bounds interior{boundsCenter, boundsSize / 2};
    Matrix4x4 toCar = GetTransform()->WorldToLocal();
    for (const Ref<SceneObject>& object : DescendantsListPool(meshes)) {
        object->SetActive(true);
        Ref<MeshRenderer> renderer = object->TryGetComponent<MeshRenderer>();
        bool isInner = renderer && renderer->GetMesh() && !outerOnly &&
                       Intersect(interior, CalcBounds(renderer->GetMesh()->GetBounds(),
                                                      toCar * object->GetTransform()->LocalToWorld()));
        if (isInner)
            RequireComponent<TrainInnerMeshMark>(object);
        else
            RemoveComponentImmediate<TrainInnerMeshMark>(object);
    }
}

void TrainInnerBounds::DrawGizmos() {
    GizmosDraw gizmos{Color::Hex(0xB478FF)};
    gizmos.Begin(GetTransform()->LocalToWorld());
    gizmos.DrawCube(boundsCenter, boundsSize);
    gizmos.End();
}
