#pragma once

#include "engine/math/Shapes.h"
#include "engine/ui/Fwd.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/TransformExt.h"

// Everyday work with rectangles of the UI, beyond their own functions.

namespace Zelk {

/// How a rectangle lay in its parent, to lay it so again.
struct RectTransformState {
    Vector2 pivot;
    Vector2 anchorMin;
    Vector2 anchorMax;
    Vector2 anchoredPosition;
    Vector2 sizeDelta;

    static RectTransformState From(const Ref<RectTransform>& rect);
    /// Neither turned nor scaled.
    void To(const Ref<RectTransform>& rect) const;
};

// The other direction stays as it is, and so does the pivot.
void SetWidth(const Ref<RectTransform>& rect, float width);
void SetHeight(const Ref<RectTransform>& rect, float height);
void SetPivotAndAnchors(const Ref<RectTransform>& rect, Vector2 point);

// Put the pivot or a corner at a place in the parent's space.
void SetPositionOfPivot(const Ref<RectTransform>& rect, Vector2 position);
void SetLeftBottomPosition(const Ref<RectTransform>& rect, Vector2 position);
void SetLeftTopPosition(const Ref<RectTransform>& rect, Vector2 position);
void SetRightBottomPosition(const Ref<RectTransform>& rect, Vector2 position);
void SetRightTopPosition(const Ref<RectTransform>& rect, Vector2 position);

/// Left, bottom, right and top edge, seen from the pivot.
Vector4 GetLeftTopAndRightBottom(const Ref<RectTransform>& rect);
Vector2 XMinYCenter(const Rect& rect);
Vector2 XMaxYCenter(const Rect& rect);

/// Pixels to a unit, by the nearest canvas scaler; 1 without one.
float GetCanvasScale(const Ref<RectTransform>& rect);
/// Around its corners in the world, flat at z = 0.
Bounds GetBounds(const Ref<RectTransform>& rect);
/// By those boxes. `camera` is what the point was touched through, null for what lies on the screen.
bool Contains(const Ref<RectTransform>& rect, Vector2 screenPoint, const Ref<Camera>& camera);
bool Contains(const Ref<RectTransform>& rect, const Ref<RectTransform>& target);
/// In pixels. The canvas is the nearest one unless given; what is in the world has its x and y.
MinMax GetScreenRange(const Ref<RectTransform>& rect);
MinMax GetScreenRange(const Ref<RectTransform>& rect, const Ref<Canvas>& canvas);
/// What a camera sees at those points, in the rectangle's own space. Points beside its plane do not count.
MinMax GetScreenRange(const Ref<Camera>& camera, const Ref<RectTransform>& rect,
                      std::span<const Vector3> worldPoints);

/// Has everything that follows its size arranged again.
void RefreshSize(const Ref<RectTransform>& rect);

// Change a rectangle, while all that is in it stays where it is. Without children nothing changes.

/// Takes anchors, size and place of its first child.
void FitToFirstChild(const Ref<RectTransform>& rect);
/// Lies around everything below it, anchored to the centre of its parent.
void FitToChildren(const Ref<RectTransform>& rect);
/// Keeps its place, which from now on is a share of its parent.
void FitAnchor(const Ref<RectTransform>& rect);

}  // namespace Zelk
