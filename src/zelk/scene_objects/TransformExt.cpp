/*
 * Helpers that read, copy and set the poses of transforms and the layout of rectangles.
 * TransformState holds a pose between reading and writing, in local or world terms; the other
 * functions work directly on the transforms they are given and keep nothing between calls.
 */
#include "zelk/scene_objects/TransformExt.h"

#include "engine/scene/RectTransform.h"
#include "zelk/core/pools/ListPool.h"

namespace Zelk {

TransformState TransformState::MakeFromLocal(const Ref<Transform>& transform) {
    return {transform->LocalPosition(), transform->LocalRotation(), transform->LocalScale()};
}

TransformState TransformState::MakeFromWorld(const Ref<Transform>& transform) {
    // The scale is the local one even here, and ToWorld writes it back as such. Under a parent of
    // another scale the restored object therefore differs in visible size.
    return {transform->Position(), transform->Rotation(), transform->LocalScale()};
}

void TransformState::ToLocal(const Ref<Transform>& transform) const {
    transform->SetLocalPose(position, rotation);
    transform->SetLocalScale(scale);
}

void TransformState::ToWorld(const Ref<Transform>& transform) const {
    transform->SetPose(position, rotation);
    transform->SetLocalScale(scale);
}

void SetLocalIdentity(const Ref<Transform>& transform) { TransformState().ToLocal(transform); }

void AddLocalPositionX(const Ref<Transform>& transform, float distance) {
    transform->SetLocalPosition(transform->LocalPosition() + Vector3{distance, 0, 0});
}

void CopyWorldPosRotFrom(const Ref<Transform>& transform, const Ref<Transform>& from) {
    transform->SetPose(from->Position(), from->Rotation());
}

void CopyLocalPosRotFrom(const Ref<Transform>& transform, const Ref<Transform>& from) {
    transform->SetLocalPose(from->LocalPosition(), from->LocalRotation());
}

void CopyLocalFrom(const Ref<Transform>& transform, const Ref<Transform>& from) {
    TransformState::MakeFromLocal(from).ToLocal(transform);
}

void SetPositionParentOnly(const Ref<Transform>& transform, Vector3 position) {
    Vector3 offset = position - transform->Position();
    transform->SetPosition(position);
    // The children have moved along and are put back. If the parent goes from x = 2 to 5, a child
    // at 4 is carried to 7 and returns to 4. Deeper descendants follow their own parents.
    for (Transform* child : transform->Children()) child->SetPosition(child->Position() - offset);
}

void Sort(const Ref<Transform>& transform,
          const Function<bool(const Ref<Transform>&, const Ref<Transform>&)>& isBefore) {
    // A copy of the list, since the last loop reorders the children themselves. Sending each to
    // the end in sorted order leaves them sorted: c, a, b becomes c, b, a, then c, a, b, then a,
    // b, c. Equal ones keep their order.
    auto children = ListPool<Ref<Transform>>::Rent();
    for (Transform* child : transform->Children()) children->push_back(child);
    std::ranges::stable_sort(*children, isBefore);
    for (const Ref<Transform>& child : children) child->SetAsLastSibling();
}

bool IsAncestorOf(const Ref<Transform>& transform, const Ref<Transform>& any) {
    return any && transform->IsChildOf(*any);
}

void MatchParent(const Ref<RectTransform>& rect) {
    rect->SetAnchorMin({0, 0});
    rect->SetAnchorMax({1, 1});
    rect->SetSizeDelta({0, 0});
    rect->SetLocalPosition({});
    rect->SetAnchoredPosition({0, 0});
    rect->SetLocalScale(Vector3::One());
}

void CopyRectTransformFrom(const Ref<RectTransform>& rect, const Ref<RectTransform>& from) {
    rect->SetAnchorMax(from->AnchorMax());
    rect->SetAnchorMin(from->AnchorMin());
    rect->SetPivot(from->Pivot());
    rect->SetSizeDelta(from->SizeDelta());
    // Last, because it is measured from the anchors and the pivot set above.
    rect->SetAnchoredPosition(from->AnchoredPosition());
}

static void Fit(RectTransform& rect, const Ref<RectTransform>& target, bool scaleToo) {
    // Sets only what differs, by the eye's measure. What was set comes back a little rounded.
    auto set = [&](auto present, auto wanted, auto setter) {
        auto difference = present - wanted;
        // Lengths are compared squared. For a wanted length of 100 the limit is about 1e-7, a
        // difference of some 0.0003; for zero it is 0.00001.
        if (Dot(difference, difference) > 1e-10f + 1e-11f * Dot(wanted, wanted)) (rect.*setter)(wanted);
    };
    // Without a target only the size shrinks to zero; anchors, position, scale and rotation stay.
    if (!target) {
        set(rect.SizeDelta(), Vector2(), &RectTransform::SetSizeDelta);
        return;
    }
    set(rect.AnchorMax(), Vector2{0.5f, 0.5f}, &RectTransform::SetAnchorMax);
    set(rect.AnchorMin(), Vector2{0.5f, 0.5f}, &RectTransform::SetAnchorMin);
    // Dividing by the parent's scale gives the local one: a target at 2 under a parent at 0.5
    // needs 4. The rectangle must have a parent for this.
    if (scaleToo)
        set(rect.LocalScale(), target->LossyScale() / rect.Parent()->LossyScale(),
            &RectTransform::SetLocalScale);
    set(rect.SizeDelta(), target->Size(), &RectTransform::SetSizeDelta);
    set(rect.Pivot(), target->Pivot(), &RectTransform::SetPivot);
    // The position last, since new anchors move a rectangle.
    set(rect.Position(), target->Position(), &RectTransform::SetPosition);
    if (Dot(rect.Rotation(), target->Rotation()) <= 0.999999f) rect.SetRotation(target->Rotation());
}

void FitTo(const Ref<RectTransform>& rect, const Ref<RectTransform>& target) { Fit(*rect, target, true); }

void FitToWithOutScale(const Ref<RectTransform>& rect, const Ref<RectTransform>& target) {
    Fit(*rect, target, false);
}

}  // namespace Zelk
