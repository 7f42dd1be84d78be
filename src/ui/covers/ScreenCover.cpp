/*
 * Fades a black image over the UI towards the alpha that the table of requests asks for. OnCreate
 * builds the image and must come first, since Fade writes to it. Fade runs on each update, and
 * also when the table reports a switch, so that touches are blocked or let through without
 * waiting.
 */
#include "ui/covers/ScreenCover.h"

#include "app/time/TimeManager.h"
#include "core/objects/SingletonUtil.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"

namespace Zelk {

const Type<ScreenCover> ScreenCover::type{"Zelk::ScreenCover", Component::type};

const Ref<ScreenCover>& ScreenCover::Instance() { return SingletonUtil::Require<ScreenCover>(); }

void ScreenCover::OnCreate() {
    Ref<SceneObject> canvas = SceneObject::CreateRect("CoverCanvas", GetTransform());
    canvas->AddComponent<Canvas>()->SetSortingOrder(30000);
    shade = SceneObject::CreateRect("Cover", canvas->GetTransform())->AddComponent<RawImage>();
    // Anchors in opposite corners and no extra size stretch the image over the whole canvas.
    shade->GetRect().SetAnchorMin({0, 0});
    shade->GetRect().SetAnchorMax({1, 1});
    shade->GetRect().SetSizeDelta({0, 0});
    shade->SetColor(Color::Clear());
    shade->SetEnabled(false);
    table.OnEnabled().Subscribe(this, [this](bool) { Fade(false); });
}

void ScreenCover::Fade(bool hasTime) {
    constexpr float perSecond = 4;
    float step = hasTime ? perSecond * TimeManager::SmoothUnscaledDeltaTimef() : 0;
    float alpha = shade->GetColor().a;
    if (table.Enabled()) {
        float wanted = table.Params();
        // With 0.65 wanted, an alpha of 0 and a step of 0.4, this gives 0.4 and next time 0.65.
        // Above 1 the step is ignored, so black comes at once even without time.
        alpha = wanted > 1 ? 1 : std::clamp(wanted, alpha - step, alpha + step);
    } else {
        alpha = std::max(alpha - step, 0.f);
    }
    shade->SetColor(Color::Black().WithAlpha(alpha));
    // What fades out lets touches through.
    shade->SetRaycastTarget(table.Enabled());
    // An enabled request with alpha 0 still needs the image, which takes the touches.
    shade->SetEnabled(table.Enabled() || alpha > 0);
}

}  // namespace Zelk
