#pragma once

#include "zelk/core/tokens/ControlTokenTable.h"
#include "zelk/ui/effects/AttentionPoint.h"
#include "zelk/ui/effects/UISimpleEffectImage.h"

namespace Zelk {

class EffectUIClearAlpha;

/// Particles that burst from a point of the screen while somebody asks for them:
///
///     effect->Register(true)->SetParams({AttentionPoint::FromTarget(part)})->SetLifetime(1);
///
/// Stands on an object as large as the screen, which then turns around that point. With a clear-alpha layer,
/// they are only seen where there was UI a moment ago.
class UIEffect final : public Component {
public:
    static const Type<UIEffect> type;

    struct Params {
        AttentionPoint at;
        float alpha = 1;
        bool operator==(const Params&) const = default;
    };
    std::shared_ptr<ControlToken<Params>> Register(bool enabled) { return cttable.Register({}, enabled); }

    MaterialOrShader& Material() { return material; }
    bool PlaysOnAwake() const { return playOnAwake.Get(); }
    void SetPlayOnAwake(bool plays) { playOnAwake.Set(plays); }

private:
    void OnStart() override;
    void OnUpdate() override;

    // Saved.
    Ref<EffectUIClearAlpha> clearAlphaLayer;
    ObservableValue<bool> playOnAwake;
    MaterialOrShader material;
    int particleNum = 128;
    BeatValue beatAdvancedTimeFactor;
    BeatValue beatShowFactor;

    // This run only.
    Ref<UISimpleEffectParticles> particles;  // Null where it cannot play.
    ControlTokenTable<Params> cttable;
    Params prevParams;
    float alpha = 0;
};

}  // namespace Zelk
