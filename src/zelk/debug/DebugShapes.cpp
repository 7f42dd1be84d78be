/*
 * Draws helper lines from components. DebugShape's OnLateUpdate calls Draw, and the shapes here
 * open a scope on a GizmosDraw, hand points or sizes to DebugDrawExt and close the scope again;
 * DebugGizmos instead calls marked methods of other components. Colour and matrix of a scope are
 * shared by all drawers, so a Begin needs its End before Draw returns. HierarchyLine works without
 * scopes: it puts a HierarchyLineParts on everything below it, and those keep the two points of a
 * LineRenderer up to date.
 */
#include "zelk/debug/DebugShapes.h"

#include "engine/base/Log.h"
#include "engine/physics/Collider.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/LineRenderer.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "zelk/debug/DebugDrawExt.h"
#include "zelk/debug/MemberMarks.h"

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
const Type<DebugGizmos> DebugGizmos::type{"Zelk::DebugGizmos", DebugShape::type};
const Type<HierarchyLine> HierarchyLine::type{"Zelk::HierarchyLine", Component::type};
// OnStart and OnUpdate take the LineRenderer without asking whether there is one, so they depend
// on this need.
const Type<HierarchyLineParts> HierarchyLineParts::type{
    "Zelk::HierarchyLineParts", Component::type, {}, {.needs = &LineRenderer::type}};

void DebugInvisibleWall::Draw() {
    debugDraw.Begin();
    // One box for each collider. The bounds are in world space already, so Begin gets no matrix;
    // the object's own would move them a second time.
    GetSceneObject()->ForEachComponent<Collider>(
        [this](const Collider& collider) { DrawWireBounds(debugDraw, collider.WorldBounds()); });
    debugDraw.End();
}

// The grids lie in the parent's space, so its rotation and scale turn and stretch them.
void DebugParentCoordinate::Draw() {
    Ref<Transform> parent = GetTransform()->Parent();
    if (!parent) return;
    // Cuts the fraction off, so that lines fall on whole units and one goes through the middle. A
    // size of 5.7 gives 5: places from -5 to 5, eleven in each of two directions, 22 lines a grid.
    // A negative size of a whole unit or more draws nothing, as the loop then starts above its
    // end.
    auto end = float(int(size));
    GizmosDraw* const drawers[] = {&debugDrawX, &debugDrawY, &debugDrawZ};
    for (int axis = 0; axis < 3; axis++) {
        // The two other axes, in turn: for x (0) they are y (1) and z (2), for y they are z and x.
        int right = (axis + 1) % 3, up = (axis + 2) % 3;
        GizmosDraw& drawer = *drawers[axis];
        drawer.Begin(parent->LocalToWorld());
        for (float place = -end; place <= end; place++)
            for (auto [along, across] : {std::pair(right, up), std::pair(up, right)}) {
                // With axis 0, end 5 and place 2, the first pair gives the line (0, -5, 2) to (0,
                // 5, 2), the second (0, 2, -5) to (0, 2, 5).
                Vector3 from, to;
                from[across] = to[across] = place;
                from[along] = -end;
                to[along] = end;
                drawer.DrawLine(from, to);
            }
        drawer.End();
    }
}

/// From pixels of the screen to where the main camera sees them, for what stands on an overlay canvas.
static Matrix4x4 OverlayToWorld(const SceneObject& object) {
    Ref<Canvas> canvas = object.TryGetComponentInParents<Canvas>(true);
    Ref<Camera> camera = Camera::Main();
    // The empty matrix changes nothing: the transforms of other canvases are in the world already.
    if (!canvas || !camera || canvas->Root().Mode() != CanvasMode::Overlay) return {};
    // Any depth in view shows a pixel at the same spot of the picture. Twice the near distance
    // keeps the lines clear of the near plane, where they might be cut off.
    float distance = 2 * camera->nearClip;
    Vector3 corner = camera->ScreenToWorld({0, 0, distance}),
            right = camera->ScreenToWorld({1, 0, distance}) - corner,
            up = camera->ScreenToWorld({0, 1, distance}) - corner;
    // The columns are the world steps for one pixel to the right and one up, nothing for z, and
    // the corner. Pixel (3, 2) lands at corner + 3 * right + 2 * up.
    return {{{right.x, right.y, right.z, 0}, {up.x, up.y, up.z, 0}, {}, {corner.x, corner.y, corner.z, 1}}};
}

void DebugParentRect::Draw() {
    Ref<Transform> parent = GetTransform()->Parent();
    // Also null when there is no parent, so one check covers both cases.
    auto* rectangle = dynamic_cast<RectTransform*>(parent.Get());
    if (!rectangle) return;
    // Read from right to left: the parent's matrix takes the rectangle to pixels on an overlay
    // canvas, then the other takes pixels to the world.
    debugDraw.Begin(OverlayToWorld(*GetSceneObject()) * parent->LocalToWorld());
    DrawRect(debugDraw, rectangle->Rect());
    debugDraw.End();
}

// The ends are worked out in world space from position and directions, so the post keeps its size
// whatever the object's scale. The arrow starts halfway up.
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
    // Turned but not scaled: the direction keeps its length when the object grows.
    DrawWireArrow(debugDraw, GetTransform()->Position(), GetTransform()->Rotation() * direction);
    debugDraw.End();
}

void DebugWireCone::Draw() {
    debugDraw.Begin();
    // The length of the direction is that of the cone. The angle counts from the axis, so 15 opens
    // it by 30 degrees in all.
    DrawWireCone(debugDraw, GetTransform()->Position(), GetTransform()->Rotation() * direction, angle);
    debugDraw.End();
}

void DebugWireCube::Draw() {
    // The matrix brings position, rotation and scale, hence the centre at zero. A size of 1 under
    // a scale of 2 is drawn 2 wide.
    debugDraw.Begin(GetTransform()->LocalToWorld());
    DrawWireCube(debugDraw, {}, size);
    debugDraw.End();
}

// Opens no scope of its own; the methods called do that with their own drawers. The search is done
// anew in each Draw, so new components show up at once, at a cost that grows with the scene.
void DebugGizmos::Draw() {
    for (const Ref<Component>& component : Scenes::FindAll<Component>())
        for (const Member* member : component->GetType().AllMembers())
            if (member->TryGetMark<OnDrawGizmos>())
                Log::Guard(component->NameInLog(), [&] { member->Call(component.Get()); });
}

// Goes down the whole tree, but leaves out the object it starts from. It starts from OnStart, so
// children attached later get no line.
void HierarchyLine::AddLines(const Transform& parent) {
    // A copy, so that the loop holds even if adding a component changes the list.
    for (Transform* child : std::vector(parent.Children())) {
        child->GetSceneObject()->AddComponent<HierarchyLineParts>();
        AddLines(*child);
    }
}

void HierarchyLineParts::OnStart() {
    GetSceneObject()->GetComponent<LineRenderer>().SetWidths({0.1f, 0.2f});
    // Gives the line its points at once, without waiting for the first update.
    OnUpdate();
}

void HierarchyLineParts::OnUpdate() {
    Ref<Transform> parent = GetTransform()->Parent();
    if (!parent) return;
    // Both points are in the object's own space, where it is at zero itself. Three units above an
    // unturned, unscaled parent, the second is (0, -3, 0).
    const Vector3 ends[] = {{}, GetTransform()->WorldToLocal().Point(parent->Position())};
    GetSceneObject()->GetComponent<LineRenderer>().SetPoints(ends);
}

}  // namespace Zelk
