#include "zelk/ui/animations/UIAnimType.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/Layout.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/TweenUtil2.h"

namespace Zelk {
namespace {

using Target = IUIAnimType::Target;
using namespace TweenUtil2;

/// Remembers where something stands that slides in and out.
class AnchoredPositionHolder final : public Component {
public:
    static const Type<AnchoredPositionHolder> type;

    static Vector2 Require(const Target& target) {
        Ref<AnchoredPositionHolder> holder;
        if (RequireComponent(target, holder)) {
            // What has just appeared in a row or column has no place there yet.
            Layout::RebuildMarked();
            holder->position = target->AnchoredPosition();
        }
        return holder->position;
    }

private:
    Vector2 position;
};
const Type<AnchoredPositionHolder> AnchoredPositionHolder::type{"Zelk::AnchoredPositionHolder",
                                                                Component::type};

}  // namespace

const Type<IUIAnimType> IUIAnimType::type{"Zelk::IUIAnimType"};
const Type<NoneUIAnim> NoneUIAnim::type{"Zelk::NoneUIAnim", IUIAnimType::type};
const Type<FadeUIAnim> FadeUIAnim::type{"Zelk::FadeUIAnim", IUIAnimType::type};
const Type<MovingUIAnim> MovingUIAnim::type{
    "Zelk::MovingUIAnim", IUIAnimType::type, {{"paramValue", &MovingUIAnim::paramValue}}};
const Type<RotateUIAnim> RotateUIAnim::type{"Zelk::RotateUIAnim", MovingUIAnim::type};
const Type<ZoomUIAnim> ZoomUIAnim::type{"Zelk::ZoomUIAnim", MovingUIAnim::type};
const Type<SlideUIAnim> SlideUIAnim::type{"Zelk::SlideUIAnim", MovingUIAnim::type};
const Type<AnchorSlideUIAnim> AnchorSlideUIAnim::type{"Zelk::AnchorSlideUIAnim", SlideUIAnim::type};

void NoneUIAnim::PreIn(const Target& target) const { SetCanvasGroupAlpha(target, 1); }

void FadeUIAnim::PreIn(const Target& target) const { SetCanvasGroupAlpha(target, 0); }
void FadeUIAnim::PostOut(const Target& target) const { SetCanvasGroupAlpha(target, 1); }
Tween FadeUIAnim::In(const Target& target, float seconds, Ease ease) const {
    return TweenCanvasGroupAlpha(target, 1, seconds).SetEase(ease);
}
Tween FadeUIAnim::Out(const Target& target, float seconds, Ease ease) const {
    return TweenCanvasGroupAlpha(target, 0, seconds).SetEase(ease);
}

void MovingUIAnim::PreIn(const Target& target) const {
    SetCanvasGroupAlpha(target, 0);
    Place(target, true);
}
void MovingUIAnim::PostOut(const Target& target) const {
    SetCanvasGroupAlpha(target, 1);
    if (target) Place(target, false);
}
Tween MovingUIAnim::In(const Target& target, float seconds, Ease ease) const {
    TweenSequence both;
    both.Append(TweenCanvasGroupAlpha(target, 1, seconds).SetEase(Ease::OutQuad))
        .Join(Move(target, false, seconds).SetEase(ease));
    return both;
}
Tween MovingUIAnim::Out(const Target& target, float seconds, Ease ease) const {
    TweenSequence both;
    both.Append(TweenCanvasGroupAlpha(target, 0, seconds).SetEase(Ease::InQuad))
        .Join(Move(target, true, seconds).SetEase(ease));
    return both;
}

void RotateUIAnim::Place(const Target& target, bool isAway) const {
    target->SetLocalRotation(isAway ? Quaternion::Euler(paramValue) : Quaternion());
}
Tween RotateUIAnim::Move(const Target& target, bool isAway, float seconds) const {
    auto get = [target] { return target ? target->LocalRotation() : Quaternion(); };
    auto set = [target](Quaternion rotation) {
        if (target) target->SetLocalRotation(rotation);
    };
    return isAway ? Tween::Turn(get, set, paramValue, seconds) : Tween::To(get, set, Quaternion(), seconds);
}

void ZoomUIAnim::Place(const Target& target, bool isAway) const {
    target->SetLocalScale(isAway ? paramValue : Vector3::One());
}
Tween ZoomUIAnim::Move(const Target& target, bool isAway, float seconds) const {
    return Tween::To(target, &RectTransform::LocalScale, &RectTransform::SetLocalScale,
                     isAway ? paramValue : Vector3::One(), seconds);
}

Vector2 SlideUIAnim::OffsetOf(const Target&) const { return paramValue.Xy(); }
void SlideUIAnim::Place(const Target& target, bool isAway) const {
    target->SetAnchoredPosition(AnchoredPositionHolder::Require(target) +
                                (isAway ? OffsetOf(target) : Vector2()));
}
Tween SlideUIAnim::Move(const Target& target, bool isAway, float seconds) const {
    Vector2 end = AnchoredPositionHolder::Require(target) + (isAway ? OffsetOf(target) : Vector2());
    return Tween::To(target, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, end,
                     seconds);
}

Vector2 AnchorSlideUIAnim::OffsetOf(const Target& target) const {
    Vector2 anchor = target->AnchorMin();
    return paramValue.Xy() * (Vector2{Clamp01(anchor.x), Clamp01(anchor.y)} * 2 - Vector2{1, 1});
}

}  // namespace Zelk
