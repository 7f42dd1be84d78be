/*
 * Darkens the screen with a black picture, and keeps touches from what lies below while a request
 * is enabled. Requests only change a token table. Fade turns that table into colour, touch
 * blocking and isCover: without time when the table reports its enabled state, and with time at
 * each update. The holes component on the same object decides what stays usable through the
 * picture. The fade under the UI stands apart: it has no requests, and its alpha is set directly.
 */
#include "zelk/ui/covers/ScreenCover.h"

#include "engine/scene/RectTransform.h"
#include "engine/ui/RawImage.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/TransformExt.h"
#include "zelk/ui/covers/ScreenCoverHoles.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<ScreenCover> ScreenCover::type{"Zelk::ScreenCover", Component::type};
const Type<ScreenGuard> ScreenGuard::type{"Zelk::ScreenGuard", ScreenCover::type};
const Type<ScreenProtect> ScreenProtect::type{"Zelk::ScreenProtect", ScreenCover::type};
const Type<ScreenFadeUnderUI> ScreenFadeUnderUI::type{"Zelk::ScreenFadeUnderUI", Component::type};

template <class Layer, class Cover>
static const Ref<Cover>& FindOn() {
    return Layer::template AddSingletonManager<Cover>(nullptr, CanvasLayer::MatchParent::MatchParent);
}
const Ref<ScreenCover>& ScreenCover::Instance() { return FindOn<CoverCanvasManager, ScreenCover>(); }
const Ref<ScreenGuard>& ScreenGuard::Instance() { return FindOn<GuardCanvasManager, ScreenGuard>(); }
const Ref<ScreenProtect>& ScreenProtect::Instance() { return FindOn<GuardCanvasManager, ScreenProtect>(); }
const Ref<ScreenFadeUnderUI>& ScreenFadeUnderUI::Instance() {
    return FindOn<UnderUICanvasManager, ScreenFadeUnderUI>();
}

void ScreenCover::OnCreate() {
    holes = GetSceneObject()->AddComponent<ScreenCoverHoles>();
    shade = SceneObject::CreateRect("Cover", GetTransform())->AddComponent<RawImage>();
    MatchParent(&shade->GetRect());
    shade->SetColor(Color::Clear());
    shade->SetEnabled(false);
    // With no time the step is 0, so alpha stays where it is unless the request is above 1. Touch
    // blocking still switches at once instead of at the next update.
    table.OnEnabled().Subscribe(this, [this](bool) { Fade(false); });
    if (!disablesGamepad) return;
    // Like fingers, it may go on while the cover fades out.
    table.OnEnabled().Skip(1).Subscribe(this, [](bool isWanted) {
        const Ref<InputMonitor>& monitor = InputMonitor::Instance();
        if (!monitor) return;
        if (isWanted)
            monitor->DisableCurrentActiveType();
        else
            monitor->EnableCurrentActiveType();
    });
}

std::shared_ptr<ControlToken<Ref<SceneObject>>> ScreenCover::RegisterHole(const Ref<SceneObject>& target,
                                                                          bool enable) {
    return holes->Register(target, enable);
}

bool ScreenCover::Covers(const Ref<SceneObject>& object) const {
    // False as soon as the last request ends, even if the picture is still fading out.
    return table.Enabled() && !(holes && holes->Shows(*object));
}

void ScreenCover::Fade(bool hasTime) {
    if (!shade) return;  // The end of the program.
    constexpr float perSecond = 4;
    // At 4 per second, a frame of 0.02 s moves alpha by 0.08, and 0 to 0.65 takes about 0.16 s.
    float step = hasTime ? perSecond * TimeManager::SmoothUnscaledDeltaTimef() : 0;
    float alpha = shade->GetColor().a;
    if (table.Enabled()) {
        float wanted = table.Params();
        // Moves towards the wanted value from either side without passing it. With 0.65 wanted and
        // a step of 0.08, 0.3 becomes 0.38 and 0.6 becomes 0.65.
        alpha = wanted > 1 ? 1 : std::clamp(wanted, alpha - step, alpha + step);
    } else {
        alpha = std::max(alpha - step, 0.f);
    }
    shade->SetColor(Color::Black().WithAlpha(alpha));
    // What fades out lets touches through.
    shade->SetRaycastTarget(table.Enabled());
    // A request with alpha 0 needs the picture enabled too, or it would block no touches.
    shade->SetEnabled(table.Enabled() || alpha > 0);
    isCover.Set(shade->IsEnabled());
}

void ScreenFadeUnderUI::OnCreate() {
    img = GetSceneObject()->AddComponent<RawImage>();
    SetAlpha(0);
}

void ScreenFadeUnderUI::SetAlpha(float alpha) {
    img->SetColor(Color::Black().WithAlpha(alpha));
    // At 0 the whole object is switched off, so no invisible picture is left to draw.
    GetSceneObject()->SetActive(alpha > 0);
}

}  // namespace Zelk
