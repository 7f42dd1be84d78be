#include "zelk/input/gamepad/CursorToSelectable.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ScreenPoint.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnimUtil.h"

namespace Zelk {

const Type<CursorToSelectable> CursorToSelectable::type{"Zelk::CursorToSelectable", Component::type};
const Type<SelectableTarget> SelectableTarget::type{
    "Zelk::SelectableTarget",
    Component::type,
    {{"target", &SelectableTarget::target}, {"rate", &SelectableTarget::rate}}};

static Ref<CursorToSelectable> present;
static constexpr float hopHeight = 25;

Ref<CursorToSelectable> CursorToSelectable::Instance() { return present; }

void CursorToSelectable::OnCreate() {
    present = this;
    SetCursor("");
}

void CursorToSelectable::SetCursor(std::string_view key) {
    if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
    KillAnim();
    image = nullptr;
    for (const Ref<SceneObject>& look : ChildrenListPool(this)) {
        if (look->Name() == key) image = look;
        look->SetActive(false);  // Until the next move.
    }
    if (image) firstPos = image->GetTransform()->LocalPosition();
}

void CursorToSelectable::SetCursorAnim(bool hops) {
    banim = hops;
    if (!hops) KillAnim();
}

void CursorToSelectable::KillAnim() {
    if (!anim.Exists()) return;
    anim.Kill();
    if (image) image->GetTransform()->SetLocalPosition(firstPos);
}

void CursorToSelectable::Hop() {
    if (!banim || !image || anim.IsPlaying()) return;
    Ref<Transform> look = image->GetTransform();
    constexpr float seconds = 1;
    anim = Tween::Jump(look, &Transform::LocalPosition, &Transform::SetLocalPosition, firstPos, hopHeight, 1,
                       seconds)
               .SetEase(Ease::OutCubic)
               .SetLoops(Tween::endless)
               .SetUnscaled();
}

void CursorToSelectable::Move(const Ref<SceneObject>& object, bool instant) {
    Ref<SelectableTarget> other = object->TryGetComponent<SelectableTarget>();
    Vector2 place = other && other->target ? GetScreenCoordinatesCenter(other->target, other->rate)
                                           : GetScreenCoordinatesCenter(object, selectPivot);
    // Along the upper edge of the screen only its tip would be seen.
    float highest = float(Device::Current().ScreenSize().height) - Height();
    place.y = std::min(place.y, std::max(highest, GetScreenCoordinatesCenter(object).y));
    Move(place, instant);
}

float CursorToSelectable::Height() const {
    Ref<RectTransform> look = image ? image->TryGetComponent<RectTransform>() : nullptr;
    return look ? (firstPos.y + look->Rect().Max().y + hopHeight) * GetTransform()->LossyScale().y : 0;
}

void CursorToSelectable::Move(Vector2 pixel, bool instant) {
    auto* parent = dynamic_cast<RectTransform*>(GetTransform()->Parent().Get());
    Vector2 end;
    if (!parent ||
        !TryScreenToLocal(*parent, pixel,
                          parent->GetSceneObject()->TryGetComponentInParents<Canvas>()->EventCamera(), end))
        return;
    const Ref<Transform>& transform = GetTransform();
    Vector3 way = Vector3{end.x, end.y, 0} - transform->LocalPosition();
    float distance = Length(way);
    double now = Time::RealSinceStart(), seconds = now - std::exchange(prevTime, now);
    constexpr float arrived = 0.1f;
    if (distance < arrived) {
        Hop();
    } else {
        KillAnim();
        constexpr float least = 3000, perDistance = 10;  // In units per second.
        float step = instant ? distance : float(seconds) * (least + perDistance * distance);
        transform->SetLocalPosition(transform->LocalPosition() + way * std::min(step / distance, 1.f));
    }
    if (image) UIAnimUtil::UIAnimIn(image);
}

void CursorToSelectable::Hide() { UIAnimUtil::UIAnimOut(image); }

void CursorToSelectable::OnUpdate() {
    if (!image) return;
    constexpr float beginOfScene = 0.3f;
    Vector3 scale = Time::SinceSceneLoad() < beginOfScene ? Vector3() : Vector3::One();
    if (image->GetTransform()->LocalScale() != scale) image->GetTransform()->SetLocalScale(scale);
}

Vector2 CursorToSelectable::GetScreenCoordinatesCenter(const ObjectOrComponent& object, Vector2 part) {
    const Ref<Transform>& transform = object->GetTransform();
    Ref<Canvas> canvas = object->TryGetComponentInParents<Canvas>();
    auto* rect = dynamic_cast<RectTransform*>(transform.Get());
    Vector3 point = transform->Position();
    if (rect) {
        const Rect& area = rect->Rect();
        Vector2 place = area.Min() + area.Size() * Vector2{part.x, 1 - part.y};
        point = rect->LocalToWorld().Point({place.x, place.y, 0});
    }
    return WorldToScreen(point, canvas ? canvas->EventCamera() : CameraHolder::Main());
}

}  // namespace Zelk
