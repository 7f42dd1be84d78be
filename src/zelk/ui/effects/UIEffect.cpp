/*
 * Plays particles while cttable is enabled, and fades them in and out. OnStart() sets the
 * particles up and leaves them off; a request switches them and this component on, and OnUpdate()
 * switches both off when the fade has ended. Thus an idle effect needs no updates.
 */
#include "zelk/ui/effects/UIEffect.h"

#include "engine/graphics/Material.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/SceneObject.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/rendering/passes/GraphicsUtil.h"
#include "zelk/ui/effects/UIImageEffects.h"

namespace Zelk {

const Type<UIEffect> UIEffect::type{
    "Zelk::UIEffect",
    Component::type,
    {{"clearAlphaLayer", &UIEffect::clearAlphaLayer},
     {"playOnAwake", &UIEffect::PlaysOnAwake, &UIEffect::SetPlayOnAwake},
     {"material", &UIEffect::material, MaterialOrShaderSearchPatternAttribute{"UIEffect"}},
     {"particleNum", &UIEffect::particleNum},
     {"beatAdvancedTimeFactor", &UIEffect::beatAdvancedTimeFactor},
     {"beatShowFactor", &UIEffect::beatShowFactor}}};

void UIEffect::OnStart() {
    // particles stays null and nothing is subscribed, so later requests have no effect.
    if (clearAlphaLayer && !GraphicsUtil::IsSupportedFramebufferAlpha()) return;
    using Polygon = UISimpleEffectParticles::PolygonType;
    particles = GetSceneObject()->AddComponent<UISimpleEffectParticles>();
    particles->SetRaycastTarget(false);
    Ref<Engine::Material> look = material.GetMaterial();
    particles->SetMaterial(look);
    particles->SetPolygon(look && look->HasProperty("_Triangle") ? Polygon::Triangle : Polygon::Quad);
    particles->SetParticleCount(particleNum);
    particles->BeatAdvancedTimeFactor = beatAdvancedTimeFactor;
    particles->BeatShowFactor = beatShowFactor;
    particles->SetEnabled(false);

    cttable.OnEnabled().Subscribe(this, [this](bool isWanted) {
        // The end of a request is left to OnUpdate(), which still has to fade.
        if (!isWanted) return;
        SetEnabled(true);
        particles->SetEnabled(true);
    });
    if (clearAlphaLayer) {
        clearAlphaLayer->Register(true)->BindTo(cttable.OnEnabled());
        UIEffectAlpha::Instance()->Register(true)->BindTo(cttable.OnEnabled());
        if (Ref<Engine::Material> own = particles->GetMaterial())
            own->SetKeyword("ZELK_SCREEN_UI_EFFECT", true);
    }
    // playOnAwake is one more request in the same table, beside those from Register().
    cttable.Register({}, true)->BindTo(playOnAwake);
}

void UIEffect::OnUpdate() {
    if (!particles) return;
    float step = 2 * TimeManager::SmoothUnscaledDeltaTimef();
    // Kept from the last request, so the fade out stays at its point and strength.
    if (cttable.Enabled()) prevParams = cttable.Params();
    // From 0 to 1 in half a second: a frame of 0.02 seconds adds 0.04.
    alpha = Clamp01(alpha + (cttable.Enabled() ? step : -step));
    // With a request it only begins, perhaps in a frame without any time.
    if (alpha == 0 && !cttable.Enabled()) {
        particles->SetEnabled(false);
        SetEnabled(false);
        return;
    }
    auto& rect = static_cast<RectTransform&>(*GetTransform());
    // The pivot is a share of the object's size. It can take a share of the screen because the
    // object is as large as the screen.
    if (Vector2 point = prevParams.at.ToScreen01(); rect.Pivot() != point) {
        rect.SetPivot(point);
        particles->MarkDirty();
    }
    // Whenever they are switched on, particles begin anew with an alpha of 1.
    particles->SetAlpha(alpha * prevParams.alpha);
}

}  // namespace Zelk
