#pragma once

#include "engine/lighting/Fwd.h"
#include "engine/scene/Component.h"
#include "engine/ui/Fwd.h"
#include "zelk/rendering/materials/SpecShaderManager.h"

namespace Zelk {
class Sky2DPass;
class Sun;
class SunsetPass;
}  // namespace Zelk

/// A sample: a day at the sea that passes in a minute, under the sky around the viewer or, at the touch of a
/// button, under a flat one, or a simple one that is put together of parts in the scene's file. Shows how a
/// scene moves the sun, lets clouds come and go, and has its light follow.
class SkyShow final : public Engine::Component {
public:
    static const Engine::Type<SkyShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;
    void OnDestroy() override;
    void ShowForm();
    void MoveClouds();
    void MoveSun();
    void ShineFrom(Engine::Vector3 sun);

    // Saved.
    float minutesPerDay = 1;
    /// As a share of the day, from midnight on.
    float time = 0.2f;
    Engine::Ref<Zelk::SunsetPass> round;
    Engine::Ref<Zelk::Sky2DPass> flat;
    Engine::Ref<Zelk::Sun> simple;
    // The light of the world at three times of the day, and what is made of them.
    Engine::Ref<Engine::Environment> day;
    Engine::Ref<Engine::Environment> evening;
    Engine::Ref<Engine::Environment> night;
    Engine::Ref<Engine::Environment> now;
    /// Runs from left to right and begins anew.
    Engine::Ref<Engine::Transform> train;

    // Bound.
    Engine::Ref<Engine::Button> formButton;

    // This run only.
    int form = 0;  // In the order above.
    Zelk::SpecShaderManager::SpecKind specBefore = Zelk::SpecShaderManager::LOW;
};
