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
    img = SceneObject::CreateRect("Cover", canvas->GetTransform())->AddComponent<RawImage>();
    img->GetRect().SetAnchorMin({0, 0});
    img->GetRect().SetAnchorMax({1, 1});
    img->GetRect().SetSizeDelta({0, 0});
    img->SetColor(Color::Clear());
    img->SetEnabled(false);
    table.OnEnabled().Subscribe(this, [this](bool) { Fade(false); });
}

void ScreenCover::Fade(bool hasTime) {
    constexpr float perSecond = 4;
    float step = hasTime ? perSecond * TimeManager::SmoothUnscaledDeltaTimef() : 0;
    float alpha = img->GetColor().a;
    if (table.Enabled()) {
        float wanted = table.Params();
        alpha = wanted > 1 ? 1 : std::clamp(wanted, alpha - step, alpha + step);
    } else {
        alpha = std::max(alpha - step, 0.f);
    }
    img->SetColor(Color::Black().WithAlpha(alpha));
    // What fades out lets touches through.
    img->SetRaycastTarget(table.Enabled());
    img->SetEnabled(table.Enabled() || alpha > 0);
}

}  // namespace Zelk
