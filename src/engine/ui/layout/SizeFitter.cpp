/*
 * Sizes objects by what they contain or by what surrounds them. One component sets its object to
 * the preferred size during a layout pass; the other does without the layout and fits a fixed
 * shape into the parent as soon as a rect, the parent or the ratio changes.
 */
#include "engine/ui/layout/SizeFitter.h"

#include <algorithm>

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

const Type<SizeFitter> SizeFitter::type{
    "SizeFitter",
    UiComponent::type,
    {{"horizontal", &SizeFitter::isHorizontal}, {"vertical", &SizeFitter::isVertical}}};
const Type<AspectFitter> AspectFitter::type{
    "AspectFitter", UiComponent::type, {{"ratio", &AspectFitter::Ratio, &AspectFitter::SetRatio}}};

void SizeFitter::Arrange(Axis axis) {
    if (!(axis == Axis::Horizontal ? isHorizontal : isVertical)) return;
    RectTransform& rect = GetRect();
    Vector2 size = rect.Size();
    float wanted = Layout::WishOf(*GetSceneObject(), axis).preferred;
    // Leaves the rect untouched when it fits already.
    if (size[int(axis)] == wanted) return;
    size[int(axis)] = wanted;
    rect.SetSize(size);
}

void SizeFitter::OnEnable() { Layout::Mark(GetTransform()); }

void AspectFitter::SetRatio(float newRatio) {
    ratio = newRatio;
    Fit();
}

void AspectFitter::Fit() {
    // Setting the rect below can call OnRectChanged, which leads back here; the flag ends that. A
    // ratio of 0 would divide by zero.
    if (isFitting || ratio <= 0 || !GetSceneObject() || !IsActiveAndEnabled()) return;
    auto* parent = dynamic_cast<RectTransform*>(GetTransform()->Parent().Get());
    if (!parent) return;
    // It hangs on all of the parent's edges, so it hears when they move.
    isFitting = true;
    RectTransform& rect = GetRect();
    Vector2 room = parent->Size();
    // The tighter side decides: in 300 x 100 a ratio of 1.5 gives min(300, 150) by min(100, 200),
    // thus 150 x 100.
    Vector2 size{std::min(room.x, room.y * ratio), std::min(room.y, room.x / ratio)};
    rect.SetAnchorMin({0, 0});
    rect.SetAnchorMax({1, 1});
    rect.SetSizeDelta(size - room);
    // Keeps it in the middle for other pivots: 150 narrower with the pivot at the left edge, it
    // moves by -150 * -0.5 = 75.
    rect.SetAnchoredPosition((size - room) * (rect.Pivot() - Vector2{0.5f, 0.5f}));
    isFitting = false;
}

}  // namespace Engine
