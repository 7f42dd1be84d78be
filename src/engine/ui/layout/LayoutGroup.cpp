/*
 * Collects the children that take part in a layout and does the arithmetic that derived layouts
 * share: padding, alignment and placing. The horizontal measurement fills the list that later
 * passes read, so it has to come first.
 */
#include "engine/ui/layout/LayoutGroup.h"

#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/layout/LayoutElement.h"

namespace Engine {

const Type<LayoutGroup> LayoutGroup::type{"LayoutGroup",
                                          UiComponent::type,
                                          {{"padding", &LayoutGroup::padding},
                                           {"horizontal", &LayoutGroup::horizontal},
                                           {"vertical", &LayoutGroup::vertical}}};

void LayoutGroup::Measure(Axis axis) {
    // The vertical pass keeps the list from the horizontal one, so both axes work on the same
    // children.
    if (axis != Axis::Horizontal) return;
    children.clear();
    for (Transform* child : GetTransform()->Children()) {
        const SceneObject& object = *child->GetSceneObject();
        auto* rect = dynamic_cast<RectTransform*>(child);
        if (!rect || !object.IsActive()) continue;
        Ref<LayoutElement> element = object.TryGetComponent<LayoutElement>();
        // A disabled element does not exempt its object.
        if (element && element->IsEnabled() && element->IsIgnored()) continue;
        children.push_back(rect);
    }
}

SizeWish LayoutGroup::WishOf(const RectTransform& child, Axis axis) {
    SizeWish wish = Layout::WishOf(*child.GetSceneObject(), axis);
    // Its present size becomes the minimum too, so that a lack of room does not shrink it.
    if (wish.preferred <= 0 && wish.flexible <= 0) wish.minimum = wish.preferred = child.Size()[int(axis)];
    return wish;
}

float LayoutGroup::PaddingAlong(Axis axis) const {
    return axis == Axis::Horizontal ? padding.left + padding.right : padding.top + padding.bottom;
}

float LayoutGroup::Room(Axis axis) const { return GetRect().Size()[int(axis)] - PaddingAlong(axis); }

float LayoutGroup::StartOffset(Axis axis, float length) const {
    float share = float(axis == Axis::Horizontal ? int(horizontal) : int(vertical)) / 2;
    float start = axis == Axis::Horizontal ? padding.left : padding.top;
    // The alignment's number is halved to a share of the free room: 1 gives 0.5, so 40 in a room
    // of 100 starts 30 after the padding.
    return start + (Room(axis) - length) * share;
}

void LayoutGroup::Place(RectTransform& child, Axis axis, float offset, float size) {
    int i = int(axis);
    float anchor = axis == Axis::Horizontal ? 0 : 1, pivot = child.Pivot()[i];
    // Offsets count downwards from the top, but positions grow upwards, hence the signs. With a
    // pivot of 0.5, offset 30 and size 40 give -30 - 20 = -50.
    float position = axis == Axis::Horizontal ? offset + size * pivot : -offset - size * (1 - pivot);
    // A child that lies there already is not marked as changed.
    if (child.AnchorMin()[i] == anchor && child.AnchorMax()[i] == anchor && child.SizeDelta()[i] == size &&
        child.AnchoredPosition()[i] == position)
        return;
    child.SetInsetAndSize(axis == Axis::Horizontal ? RectTransform::Edge::Left : RectTransform::Edge::Top,
                          offset, size);
}

void LayoutGroup::Mark() {
    // An inactive object is not marked; OnEnable does that when it comes back.
    if (GetSceneObject() && GetSceneObject()->IsActiveInHierarchy()) Layout::Mark(GetTransform());
}

}  // namespace Engine
