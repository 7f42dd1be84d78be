#include "zelk/scene_objects/RectTransformExt.h"

#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/ScreenPoint.h"
#include "zelk/scene_objects/detail/Hierarchy.h"

namespace Zelk {

RectTransformState RectTransformState::From(const Ref<RectTransform>& rect) {
    return {rect->Pivot(), rect->AnchorMin(), rect->AnchorMax(), rect->AnchoredPosition(), rect->SizeDelta()};
}

void RectTransformState::To(const Ref<RectTransform>& rect) const {
    SetLocalIdentity(rect);
    rect->SetPivot(pivot);
    rect->SetAnchorMin(anchorMin);
    rect->SetAnchorMax(anchorMax);
    rect->SetAnchoredPosition(anchoredPosition);
    rect->SetSizeDelta(sizeDelta);
}

void SetWidth(const Ref<RectTransform>& rect, float width) { rect->SetSize({width, rect->Size().y}); }
void SetHeight(const Ref<RectTransform>& rect, float height) { rect->SetSize({rect->Size().x, height}); }

void SetPivotAndAnchors(const Ref<RectTransform>& rect, Vector2 point) {
    rect->SetPivot(point);
    rect->SetAnchorMin(point);
    rect->SetAnchorMax(point);
}

void SetPositionOfPivot(const Ref<RectTransform>& rect, Vector2 position) {
    rect->SetLocalPosition({position.x, position.y, rect->LocalPosition().z});
}

/// Corners count from 0 to 1, like pivots.
static void SetCorner(const Ref<RectTransform>& rect, Vector2 corner, Vector2 position) {
    SetPositionOfPivot(rect, position + (rect->Pivot() - corner) * rect->Size());
}
void SetLeftBottomPosition(const Ref<RectTransform>& rect, Vector2 position) {
    SetCorner(rect, {0, 0}, position);
}
void SetLeftTopPosition(const Ref<RectTransform>& rect, Vector2 position) {
    SetCorner(rect, {0, 1}, position);
}
void SetRightBottomPosition(const Ref<RectTransform>& rect, Vector2 position) {
    SetCorner(rect, {1, 0}, position);
}
void SetRightTopPosition(const Ref<RectTransform>& rect, Vector2 position) {
    SetCorner(rect, {1, 1}, position);
}

Vector4 GetLeftTopAndRightBottom(const Ref<RectTransform>& rect) {
    Vector2 min = rect->Rect().Min();
    Vector2 max = rect->Rect().Max();
    return {min.x, min.y, max.x, max.y};
}
Vector2 XMinYCenter(const Rect& rect) { return {rect.x, rect.Center().y}; }
Vector2 XMaxYCenter(const Rect& rect) { return {rect.Max().x, rect.Center().y}; }

float GetCanvasScale(const Ref<RectTransform>& rect) {
    auto scaler = rect->GetSceneObject()->TryGetComponentInParents<CanvasScaler>(true);
    return scaler ? scaler->GetTransform()->LocalScale().z : 1;
}

/// Around the corners as the camera shows them, or as they are in the world.
static MinMax RangeOfCorners(const RectTransform& rect, const Ref<Camera>& camera) {
    Vector3 corners[4];
    rect.WorldCorners(corners);
    return RangeOf(corners, [&](Vector3 corner) { return WorldToScreen(corner, camera); });
}

Bounds GetBounds(const Ref<RectTransform>& rect) {
    auto [min, max] = RangeOfCorners(*rect, nullptr);
    return Bounds::FromCorners({min.x, min.y, 0}, {max.x, max.y, 0});
}

bool Contains(const Ref<RectTransform>& rect, Vector2 screenPoint, const Ref<Camera>& camera) {
    Vector3 point;
    return TryScreenToWorld(*rect, screenPoint, camera, point) &&
           GetBounds(rect).Contains({point.x, point.y, 0});
}

bool Contains(const Ref<RectTransform>& rect, const Ref<RectTransform>& target) {
    Bounds bounds = GetBounds(rect);
    Bounds inner = GetBounds(target);
    return bounds.Contains(inner.Min()) && bounds.Contains(inner.Max());
}

MinMax GetScreenRange(const Ref<RectTransform>& rect) {
    return GetScreenRange(rect, rect->GetSceneObject()->TryGetComponentInParents<Canvas>(true));
}

MinMax GetScreenRange(const Ref<RectTransform>& rect, const Ref<Canvas>& canvas) {
    bool isSeenByCamera = canvas && canvas->Root().Mode() == CanvasMode::Camera;
    return RangeOfCorners(*rect, isSeenByCamera ? canvas->Root().WorldCamera() : nullptr);
}

MinMax GetScreenRange(const Ref<Camera>& camera, const Ref<RectTransform>& rect,
                      std::span<const Vector3> worldPoints) {
    auto local = ListPool<Vector2>::Rent();
    Vector2 point;
    for (Vector3 each : worldPoints)
        if (TryScreenToLocal(*rect, WorldToScreen(each, camera), camera, point)) local->push_back(point);
    return RangeOf(local, [](Vector2 each) { return each; });
}

void RefreshSize(const Ref<RectTransform>& rect) {
    if (!rect) return;
    Vector2 size = rect->SizeDelta();
    rect->SetSizeDelta({1, 1});
    rect->SetSizeDelta(size);
}

/// Calls the function, then puts the children back where they were. What is scaled to nothing stays as it is:
/// its children have no places to keep.
template <class Change>
static void ChangeOnly(const Ref<RectTransform>& rect, Change change) {
    if (Vector3 scale = rect->LossyScale(); scale.x == 0 || scale.y == 0) return;
    struct Place {
        Ref<Transform> child;
        Ref<RectTransform> asRect;  // Null for what has no rectangle.
        Vector2 size;
        TransformState state;
    };
    std::vector<Place> places;
    for (Transform* child : rect->Children()) {
        Ref<RectTransform> asRect = dynamic_cast<RectTransform*>(child);
        places.push_back(
            {child, asRect, asRect ? asRect->Size() : Vector2(), TransformState::MakeFromWorld(child)});
    }
    auto first = std::ranges::find_if(places, [](const Place& place) { return bool(place.asRect); });
    if (first == places.end()) return;
    change(*first->asRect);
    for (const Place& place : places) {
        if (place.asRect) place.asRect->SetSize(place.size);
        place.state.ToWorld(place.child);
    }
}

void FitToFirstChild(const Ref<RectTransform>& rect) {
    ChangeOnly(rect, [&](const RectTransform& first) {
        Vector3 position = first.Position();
        Vector2 size = first.SizeDelta();
        rect->SetAnchorMin(first.AnchorMin());
        rect->SetAnchorMax(first.AnchorMax());
        rect->SetSizeDelta(size);
        rect->SetPosition(position);
    });
}

void FitToChildren(const Ref<RectTransform>& rect) {
    ChangeOnly(rect, [&](const RectTransform&) {
        auto corners = ListPool<Vector2>::Rent();
        Detail::ForEachBelow(*rect, [&](const Transform& each) {
            if (auto* below = dynamic_cast<const RectTransform*>(&each)) {
                auto [min, max] = RangeOfCorners(*below, nullptr);
                corners->insert(corners->end(), {min, max});
            }
            return false;
        });
        auto [min, max] = RangeOf(corners, [](Vector2 corner) { return corner; });
        rect->SetAnchorMin({0.5f, 0.5f});
        rect->SetAnchorMax({0.5f, 0.5f});
        Vector3 scale = rect->LossyScale();
        rect->SetSizeDelta((max - min) / Vector2{std::abs(scale.x), std::abs(scale.y)});
        // Where the pivot is seen from the middle depends on whether it is mirrored.
        Vector2 middle = rect->Rect().Center();
        Vector3 toMiddle = rect->LocalToWorld().Direction({middle.x, middle.y, 0});
        Vector2 pivot = (min + max) / 2 - toMiddle.Xy();
        rect->SetPosition({pivot.x, pivot.y, rect->Position().z});
    });
}

void FitAnchor(const Ref<RectTransform>& rect) {
    auto parent = Ref<RectTransform>(dynamic_cast<RectTransform*>(rect->Parent().Get()));
    Rect own = rect->Rect(), whole = parent->Rect();
    if (whole.width == 0 || whole.height == 0) return;  // There is nothing to have a share of.
    // Scales and turns of its own come on top, around its pivot.
    Vector2 corner = rect->LocalPosition().Xy() + own.Min() - whole.Min();
    rect->SetAnchorMin(corner / whole.Size());
    rect->SetAnchorMax((corner + own.Size()) / whole.Size());
    rect->SetSizeDelta({0, 0});
    rect->SetAnchoredPosition({0, 0});
}

}  // namespace Zelk
