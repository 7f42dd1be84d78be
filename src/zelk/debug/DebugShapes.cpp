#include "zelk/debug/DebugShapes.h"

#include "engine/physics/Collider.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "zelk/debug/DebugDrawExt.h"

namespace Zelk {

using namespace DebugDrawExt;

const Type<DebugShape> DebugShape::type{"Zelk::DebugShape", Component::type};
const Type<DebugInvisibleWall> DebugInvisibleWall::type{"Zelk::DebugInvisibleWall", DebugShape::type};
const Type<DebugParentCoordinate> DebugParentCoordinate::type{
    "Zelk::DebugParentCoordinate", DebugShape::type, {{"size", &DebugParentCoordinate::size}}};
const Type<DebugParentRect> DebugParentRect::type{"Zelk::DebugParentRect", DebugShape::type};
const Type<DebugPosition> DebugPosition::type{"Zelk::DebugPosition", DebugShape::type};
const Type<DebugWireArrow> DebugWireArrow::type{
    "Zelk::DebugWireArrow", DebugShape::type, {{"direction", &DebugWireArrow::direction}}};
const Type<DebugWireCone> DebugWireCone::type{
    "Zelk::DebugWireCone",
    DebugShape::type,
    {{"direction", &DebugWireCone::direction}, {"angle", &DebugWireCone::angle}}};
const Type<DebugWireCube> DebugWireCube::type{
    "Zelk::DebugWireCube", DebugShape::type, {{"size", &DebugWireCube::size}}};
const Type<HierarchyLine> HierarchyLine::type{"Zelk::HierarchyLine", Component::type};
const Type<HierarchyLineParts> HierarchyLineParts::type{
    "Zelk::HierarchyLineParts", Component::type, {}, {.needs = &LineRenderer::type}};

void DebugInvisibleWall::Draw() {
    debugDraw.Begin();
    GetSceneObject()->ForEachComponent<Collider>(
        [this](const Collider& collider) { DrawWireBounds(debugDraw, collider.WorldBounds()); });
    debugDraw.End();
}

void DebugParentCoordinate::Draw() {
    Ref<Transform> parent = GetTransform()->Parent();
    if (!parent) return;
    auto end = float(int(size));
    GizmosDraw* const drawers[] = {&debugDrawX, &debugDrawY, &debugDrawZ};
    for (int axis = 0; axis < 3; axis++) {
        int right = (axis + 1) % 3, up = (axis + 2) % 3;
        GizmosDraw& drawer = *drawers[axis];
        drawer.Begin(parent->LocalToWorld());
        for (float place = -end; place <= end; place++)
            for (auto [along, across] : {std::pair(right, up), std::pair(up, right)}) {
                Vector3 from, to;
                from[across] = to[across] = place;
                from[along] = -end;
                to[along] = end;
                drawer.DrawLine(from, to);
            }
        drawer.End();
    }
}

void DebugParentRect::Draw() {
    Ref<Transform> parent = GetTransform()->Parent();
    auto* rectangle = dynamic_cast<RectTransform*>(parent.Get());
    if (!rectangle) return;
    debugDraw.Begin(parent->LocalToWorld());
    DrawRect(debugDraw, rectangle->Rect());
    debugDraw.End();
}

void DebugPosition::Draw() {
    const Transform& place = *GetTransform();
    Vector3 position = place.Position(), up = place.Up();
    debugDraw.Begin();
    DrawWireCylinder(debugDraw, position, position + up, 0.5f);
    DrawWireArrow(debugDraw, position + up * 0.5f, place.Forward());
    debugDraw.End();
}

void DebugWireArrow::Draw() {
    debugDraw.Begin();
    DrawWireArrow(debugDraw, GetTransform()->Position(), GetTransform()->Rotation() * direction);
    debugDraw.End();
}

void DebugWireCone::Draw() {
    debugDraw.Begin();
    DrawWireCone(debugDraw, GetTransform()->Position(), GetTransform()->Rotation() * direction, angle);
    debugDraw.End();
}

void DebugWireCube::Draw() {
    debugDraw.Begin(GetTransform()->LocalToWorld());
    DrawWireCube(debugDraw, {}, size);
    debugDraw.End();
}

void HierarchyLine::AddLines(const Transform& parent) {
    for (Transform* child : std::vector(parent.Children())) {
        child->GetSceneObject()->AddComponent<HierarchyLineParts>();
        AddLines(*child);
    }
}

void HierarchyLineParts::OnStart() {
    GetSceneObject()->GetComponent<LineRenderer>().SetWidths({0.1f, 0.2f});
    OnUpdate();
}

void HierarchyLineParts::OnUpdate() {
    Ref<Transform> parent = GetTransform()->Parent();
    if (!parent) return;
    const Vector3 ends[] = {{}, GetTransform()->WorldToLocal().Point(parent->Position())};
    GetSceneObject()->GetComponent<LineRenderer>().SetPoints(ends);
}

}  // namespace Zelk
