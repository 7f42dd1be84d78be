#pragma once

#include "engine/base/Function.h"
#include "engine/base/Object.h"
#include "engine/math/Quaternion.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// Where an object was, to put it back there. The scale is always the local one.
struct TransformState {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale = Vector3::One();

    static TransformState MakeFromLocal(const Ref<Transform>& transform);
    static TransformState MakeFromWorld(const Ref<Transform>& transform);
    void ToLocal(const Ref<Transform>& transform) const;
    void ToWorld(const Ref<Transform>& transform) const;
};

void SetLocalIdentity(const Ref<Transform>& transform);
void AddLocalPositionX(const Ref<Transform>& transform, float distance);
void CopyWorldPosRotFrom(const Ref<Transform>& transform, const Ref<Transform>& from);
void CopyLocalPosRotFrom(const Ref<Transform>& transform, const Ref<Transform>& from);
/// Scale included.
void CopyLocalFrom(const Ref<Transform>& transform, const Ref<Transform>& from);
/// What is below it stays where it is in the world.
void SetPositionParentOnly(const Ref<Transform>& transform, Vector3 position);

/// Puts the children in order: the function tells whether the first comes before the second. Equal ones stay
/// as they are.
void Sort(const Ref<Transform>& transform,
          const Function<bool(const Ref<Transform>&, const Ref<Transform>&)>& isBefore);
/// Whether `any` is the transform itself or one above it. Mind the order.
bool IsAncestorOf(const Ref<Transform>& transform, const Ref<Transform>& any);

/// Fills its parent.
void MatchParent(const Ref<RectTransform>& rect);
/// Anchors, pivot, size and position among the anchors.
void CopyRectTransformFrom(const Ref<RectTransform>& rect, const Ref<RectTransform>& from);
/// Lies over the target, wherever that is in the world; without a target its size becomes 0. What fits
/// already is not touched, so this may be called in every frame.
void FitTo(const Ref<RectTransform>& rect, const Ref<RectTransform>& target);
void FitToWithOutScale(const Ref<RectTransform>& rect, const Ref<RectTransform>& target);

}  // namespace Zelk
