#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "zelk/rendering/effects/FisheyeLensRenderer.h"
#include "zelk/rendering/effects/OutlineRenderer.h"
#include "zelk/ui/effects/UIEffect.h"
#include "zelk/ui/effects/UIImageEffectBase.h"
#include "zelk/ui/effects/UISimpleDissolveEffect.h"
#include "zelk/ui/lists/UIFrame.h"

/// A sample: the scene "Effects", with a switch for each effect of the screen, and a toy that moves to set
/// them off.
class EffectShow final : public Engine::Component {
public:
    static const Engine::Type<EffectShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void Dissolve(bool isOn);
    void ChangeLens(bool isOn);
    void ChangeFrame(bool isOn);

    // Saved.
    Engine::Ref<Engine::Transform> toy;
    /// With the names of their switches.
    std::vector<Engine::Ref<Zelk::UIImageEffectBase>> pictures;
    std::vector<Engine::Ref<Zelk::UIEffect>> particles;
    std::vector<Engine::Ref<Zelk::UISimpleDissolveEffect>> dissolving;
    Engine::Ref<Zelk::OutlineRenderer> outlines;
    Engine::Ref<Zelk::FisheyeLensRenderer> lens;
    /// Where the camera is with the lens, and without it the place for it.
    Engine::Ref<Engine::Transform> close;
    float lensAngle = 96;
    /// Each time it comes, the frame goes round another toy.
    Engine::Ref<Engine::Transform> toys;
    Engine::Ref<Zelk::UIFrame> frame;
    Engine::Ref<Engine::SceneObject> switches;

    float way = 0;
    int framed = 0;
};
