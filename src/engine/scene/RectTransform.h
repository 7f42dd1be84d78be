#pragma once

#include "engine/math/Shapes.h"
#include "engine/scene/Transform.h"

namespace Engine {

/// A transform with a rectangle, for the UI. Its edges hang on anchors, which are fractions of the parent's
/// rectangle: `sizeDelta` is how much larger it is than the space between the anchors, `anchoredPosition` how
/// far its pivot lies from the same fraction of that space. Position, anchored position and offsets follow
/// each other at once; below something that has no rectangle the parent's size is 0.
class RectTransform final : public Transform {
public:
    static const Type<RectTransform> type;

    Vector2 AnchorMin() const { return anchorMin; }
    Vector2 AnchorMax() const { return anchorMax; }
    Vector2 Pivot() const { return pivot; }
    Vector2 AnchoredPosition() const { return anchoredPosition; }
    Vector2 SizeDelta() const { return sizeDelta; }
    void SetAnchorMin(Vector2 anchor);
    void SetAnchorMax(Vector2 anchor);
    void SetPivot(Vector2 newPivot);
    void SetAnchoredPosition(Vector2 position);
    void SetSizeDelta(Vector2 size);

    /// The lower left corner relative to the lower left anchor, the upper right one to the upper right
    /// anchor.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return anchoredPosition + sizeDelta * (Vector2{1, 1} - pivot); }
    void SetOffsetMin(Vector2 offset);
    void SetOffsetMax(Vector2 offset);

    void SetLocalPosition(Vector3 position) override;

    /// In local coordinates, the pivot at the origin.
    const Engine::Rect& Rect() const { return rect; }
    Vector2 Size() const { return rect.Size(); }
    /// Keeps the anchors.
    void SetSize(Vector2 newSize);
    enum class Edge { Left, Right, Bottom, Top };
    /// Anchors to one edge of the parent, at a distance from it and with a size across it.
    void SetInsetAndSize(Edge edge, float inset, float newSize);
    /// Lower left, upper left, upper right, lower right.
    void WorldCorners(Vector3 (&corners)[4]) const;

private:
    friend class SceneObject;
    RectTransform() = default;
    void OnParentRectChanged() override { Arrange(); }
    void CopyPose(const Transform& other) override;
    /// Works out size and local position, and tells children and components when the rectangle has changed.
    void Arrange();
    /// Where the pivot is when the anchored position is 0.
    Vector2 AnchorPoint() const;

    Vector2 anchorMin{0.5f, 0.5f};
    Vector2 anchorMax{0.5f, 0.5f};
    Vector2 pivot{0.5f, 0.5f};
    Vector2 anchoredPosition;
    Vector2 sizeDelta{100, 100};
    Engine::Rect rect{-50, -50, 100, 100};
};

}  // namespace Engine
