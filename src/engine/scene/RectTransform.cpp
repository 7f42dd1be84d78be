/*
 * Works out the size and place of a UI rectangle from anchors, pivot, anchored position and size
 * delta. The setters change these inputs and end in Arrange, which derives `rect` and the local
 * position. When the rectangle has changed, Arrange tells the children, which arrange themselves
 * by the new parent size, and then the components of its own object.
 */
#include "engine/scene/RectTransform.h"

#include "engine/scene/SceneObject.h"
#include "engine/scene/detail/Guard.h"

namespace Engine {

const Type<RectTransform> RectTransform::type{
    "RectTransform", Transform::type, {}, {.create = [] { return new RectTransform; }}};

void RectTransform::SetAnchorMin(Vector2 anchor) {
    anchorMin = anchor;
    Arrange();
}

void RectTransform::SetAnchorMax(Vector2 anchor) {
    anchorMax = anchor;
    Arrange();
}

void RectTransform::SetPivot(Vector2 newPivot) {
    pivot = newPivot;
    Arrange();
}

void RectTransform::SetAnchoredPosition(Vector2 position) {
    anchoredPosition = position;
    Arrange();
}

void RectTransform::SetSizeDelta(Vector2 size) {
    sizeDelta = size;
    Arrange();
}

// Moves the lower left corner and leaves the upper right. With pivot 0.5, a change of 10 takes 10
// from the size and moves the pivot by 5, so OffsetMax stays.
void RectTransform::SetOffsetMin(Vector2 offset) {
    Vector2 change = offset - OffsetMin();
    sizeDelta -= change;
    anchoredPosition += change * (Vector2{1, 1} - pivot);
    Arrange();
}

void RectTransform::SetOffsetMax(Vector2 offset) {
    Vector2 change = offset - OffsetMax();
    sizeDelta += change;
    anchoredPosition += change * pivot;
    Arrange();
}

void RectTransform::SetLocalPosition(Vector3 position) {
    localPosition.z = position.z;
    // The reverse of what Arrange does, which therefore arrives at the same position again.
    anchoredPosition = position.Xy() - AnchorPoint();
    // Arrange compares only x and y, so a change of z, or one already stored, has to be marked
    // here.
    MarkMoved();
    Arrange();
}

// Adds only the difference: at size 100 with a delta of 20, a wanted 130 makes the delta 50.
void RectTransform::SetSize(Vector2 newSize) { SetSizeDelta(sizeDelta + newSize - Size()); }

void RectTransform::SetInsetAndSize(Edge edge, float inset, float newSize) {
    int axis = edge == Edge::Left || edge == Edge::Right ? 0 : 1;
    bool isFarEdge = edge == Edge::Right || edge == Edge::Top;
    anchorMin[axis] = anchorMax[axis] = isFarEdge ? 1 : 0;
    sizeDelta[axis] = newSize;
    // The pivot lies inside the edge by its share of the size. For Right with inset 10, size 50
    // and pivot 0.5 this is -10 - 25 = -35, which puts the right edge at -10.
    anchoredPosition[axis] = isFarEdge ? -inset - newSize * (1 - pivot[axis]) : inset + newSize * pivot[axis];
    Arrange();
}

void RectTransform::WorldCorners(Vector3 (&corners)[4]) const {
    const Matrix4x4& toWorld = LocalToWorld();
    Vector2 min = rect.Min();
    Vector2 max = rect.Max();
    corners[0] = toWorld.Point({min.x, min.y, 0});
    corners[1] = toWorld.Point({min.x, max.y, 0});
    corners[2] = toWorld.Point({max.x, max.y, 0});
    corners[3] = toWorld.Point({max.x, min.y, 0});
}

Vector2 RectTransform::AnchorPoint() const {
    auto* parentRect = dynamic_cast<RectTransform*>(Parent().Get());
    if (!parentRect) return {};
    // Anchors 0.2 and 0.6 with pivot 0.5 give 0.4; in a parent from -100 to 100 that is -20.
    Vector2 fraction = anchorMin + (anchorMax - anchorMin) * pivot;
    return parentRect->rect.Min() + parentRect->Size() * fraction;
}

void RectTransform::Arrange() {
    auto* parentRect = dynamic_cast<RectTransform*>(Parent().Get());
    Vector2 size = sizeDelta;
    // In a parent 200 wide, anchors 0 and 1 with a delta of -20 give 180. Without a parent
    // rectangle the delta is the whole size.
    if (parentRect) size += parentRect->Size() * (anchorMax - anchorMin);

    Vector2 position = AnchorPoint() + anchoredPosition;
    if (position != localPosition.Xy()) {
        localPosition = {position.x, position.y, localPosition.z};
        MarkMoved();
    }
    Vector2 corner = -(size * pivot);
    Engine::Rect arranged{corner.x, corner.y, size.x, size.y};
    // Ends here when the rectangle only moved, since children and OnRectChanged depend on its
    // shape. This also stops needless rounds down the hierarchy.
    if (arranged == rect) return;
    // Stored before the children are told, because they read it.
    rect = arranged;
    for (int i = 0; i < ChildCount(); i++) Child(i)->OnParentRectChanged();
    if (!GetSceneObject()) return;
    GetSceneObject()->ForEachComponent<Component>(
        [](Component& each) { Detail::Guard(each, "OnRectChanged", [&] { each.OnRectChanged(); }); });
}

void RectTransform::CopyPose(const Transform& other) {
    Transform::CopyPose(other);
    const auto& original = static_cast<const RectTransform&>(other);
    anchorMin = original.anchorMin;
    anchorMax = original.anchorMax;
    pivot = original.pivot;
    anchoredPosition = original.anchoredPosition;
    sizeDelta = original.sizeDelta;
    // Copied rather than arranged, so that no OnRectChanged is called while a hierarchy is being
    // copied.
    rect = original.rect;
}

}  // namespace Engine
