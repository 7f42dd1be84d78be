// Times of day, each of which has a scene that brings its light.
#include "layout_mode/LayoutMode.h"
#include "app/scenes/SceneTransitionManager.h"
#include "core/changes/TemporaryChange.h"
#include "core/objects/ObjectDestroyer.h"
#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/lighting/Environment.h"
#include "layout_mode/NowTimeSettings.h"

using namespace Engine;
using namespace Zelk;

namespace {

std::string LightSceneOf(LayoutTime time) {
    switch (time) {
        case LayoutTime::Evening:
            return "LayoutSceneBaseEvening";
        case LayoutTime::Night:
            return "LayoutSceneBaseNight";
        default:
            return "LayoutSceneBaseDaytime";
    }
}

/// The lamps inside a car.
struct CarLighting {
    Color equator, ground;
    float emissionStrength;
};
CarLighting CarLightingOf(LayoutTime time) {
    constexpr Color warm{0.8f, 0.7f, 0.6f, 1}, cool{0.6f, 0.7f, 0.8f, 1};
    constexpr Color dim{0.25f, 0.25f, 0.25f, 1}, dark{0.05f, 0.05f, 0.05f, 1};
    switch (time) {
        case LayoutTime::Evening:
            return {warm, dim, 2};
        case LayoutTime::Night:
            return {warm, dim, 3};
        default:
            return {cool, dark, 1};
    }
}

}  // namespace

Task<> LayoutMode::RunCovered(Function<Task<>()> step) {
    SceneTransitionManager& transitions = *SceneTransitionManager::Instance();
    ObjectDestroyer untilDone;
    if (!transitions.IsTransitionNow()) {
        untilDone.AddDispose(transitions.RegisterPause(true));
        Ref<TransitionCanvas> canvas = transitions.Execute("Change");
        co_await WaitWhile(
            [canvas] { return canvas && canvas->IsTransitionNow() && !canvas->IsEndedFadeout(); });
    }
    co_await step();
}

Task<> LayoutMode::ChangeTimeWithTransition(LayoutTime time) {
    co_await RunCovered([this, time] { return ChangeTime(time); });
}

Task<> LayoutMode::ChangeTime(LayoutTime time) {
    while (isChangingTime) co_await WaitWhile([this] { return isChangingTime; });
    TemporaryChange changing(false, [this](bool isChanging) { isChangingTime = isChanging; });
    isChangingTime = true;
    // Lamps and windows follow it by themselves.
    NowTimeSettings::Instance()->Value().Set(time);
    std::string name = LightSceneOf(time);
    if (!lightScene || lightScene->Name() != name) co_await BringLight(name);
    SetTrainOuterLightingSetting();
}

Task<> LayoutMode::BringLight(std::string sceneName) {
    std::shared_ptr<SceneLoad> load = Scenes::Load(sceneName, {.isAdditive = true, .priority = 100});
    // Nobody would unload a scene that comes when the layout has gone.
    ObjectDestroyer atEnd;
    atEnd.AddPostProcess([load] { load->Cancel(); });
    co_await First(load->Completed());
    if (load->HasFailed())
        throw IoError("The layout stays as light as it is: '" + sceneName + "' is missing.");
    // The new one counts from now on, so there is no moment without light. The layout's own scene stays the
    // active one: whatever is made from now on shall outlive the next change.
    Scenes::Unload(std::exchange(lightScene, load->GetScene()));
    lighting = std::make_shared<EnvironmentSettings>(Environment::Current());
}

void LayoutMode::SetTrainOuterLightingSetting() {
    if (lighting) Environment::Current() = *lighting;
}

void LayoutMode::SetTrainInnerLightingSetting() {
    CarLighting lamps = CarLightingOf(NowTimeSettings::Instance()->Value().Get());
    EnvironmentSettings& present = Environment::Current();
    present.reflection = Assets::TryLoad<Cubemap>("TrainCubemap");
    present.ambientSky = Color::White();
    present.ambientEquator = lamps.equator;
    present.ambientGround = lamps.ground;
    present.emissionStrength = lamps.emissionStrength;
    present.glassBright = Color::Black();
}
