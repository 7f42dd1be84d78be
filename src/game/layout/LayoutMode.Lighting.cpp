// Times of day, each of which has a scene that brings its light.
#include "game/layout/LayoutMode.h"
#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/graphics/PropertyBlock.h"
#include "engine/lighting/Environment.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/SceneObject.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/TrainCoach.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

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

/// How brightly the lamps inside a car shine.
float CarLampsOf(LayoutTime time) {
    switch (time) {
        case LayoutTime::Evening:
            return 2;
        case LayoutTime::Night:
            return 3;
        default:
            return 1;
    }
}

}  // namespace

Task<> LayoutMode::RunCovered(Function<Task<>()> step) {
    SceneTransitionManager& transitions = *SceneTransitionManager::Instance();
    std::shared_ptr<void> cover;
    if (!transitions.IsTransitionNow()) cover = co_await transitions.CoverScreen("Change");
    co_await step();
}

Task<> LayoutMode::ChangeTimeWithTransition(LayoutTime time) {
    co_await RunCovered([this, time] { return ChangeTime(time); });
}

Task<> LayoutMode::ChangeTime(LayoutTime time) {
    while (isChangingTime) co_await WaitWhile([this] { return isChangingTime; });
    TemporaryChange changing(false, [this](bool isChanging) { isChangingTime = isChanging; });
    isChangingTime = true;
    // A damaged layout may have any other.
    if (time != LayoutTime::Evening && time != LayoutTime::Night) time = LayoutTime::Daytime;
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
        co_return Log::Error("The layout stays as light as it is: '" + sceneName + "' is missing.");
    // The new one counts from now on, so there is no moment without light. The layout's own scene stays the
    // active one: whatever is made from now on shall outlive the next change.
    Scenes::Unload(std::exchange(lightScene, load->GetScene()));
    lighting = std::make_shared<EnvironmentSettings>(Environment::Current());
}

void LayoutMode::SetTrainOuterLightingSetting() {
    // At the end of the program its light goes before the layout does.
    if (lighting && Environment::Main()) Environment::Current() = *lighting;
    ClearGlass(nullptr);
}

void LayoutMode::SetTrainInnerLightingSetting() {
    // The light of the sky stays as it is: it falls on the world outside, too.
    EnvironmentSettings& present = Environment::Current();
    present.reflection = Assets::TryLoad<Cubemap>("TrainCubemap");
    present.emissionStrength = CarLampsOf(NowTimeSettings::Instance()->Value().Get());
    const Ref<VirtualCamera>& seat = VirtualCameraManager::Instance()->ActiveVC();
    Ref<TrainCoach> car = seat ? seat->GetSceneObject()->TryGetComponentInParents<TrainCoach>() : nullptr;
    ClearGlass(car ? car->GetSceneObject() : nullptr);
}

void LayoutMode::ClearGlass(const Ref<SceneObject>& car) {
    static const PropertyId glass("_GlassBright");
    if (car == clearCar) return;
    if (Ref<SceneObject> before = std::exchange(clearCar, car))
        before->ForEachComponentInChildren<Renderer>(
            [](Renderer& renderer) { renderer.Properties().Unset(glass); }, true);
    if (car)
        car->ForEachComponentInChildren<Renderer>(
            [](Renderer& renderer) { renderer.Properties().SetColor(glass, Color::Black()); }, true);
}
