#include "zelk/app/scenes/SceneTransitionManager.h"

#include "engine/base/Log.h"
#include "engine/ui/CanvasGroup.h"
#include "zelk/app/scenes/ChangeSceneAction.h"
#include "zelk/app/scenes/SceneChange.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/layers/CanvasManagers.h"

namespace Zelk {

const Type<SceneTransition> SceneTransition::type{
    "Zelk::SceneTransition",
    ManagedQuorvel<std::string, SceneTransition, SceneTransitionManager>::type,
    {{"value", &SceneTransition::value}}};
const Type<SceneTransitionManager> SceneTransitionManager::type{
    "Zelk::SceneTransitionManager",
    ManagedQuorvelManager<std::string, SceneTransition, SceneTransitionManager>::type};

SceneTransitionManager::SceneTransitionManager() = default;

// Requests.

void SceneTransitionManager::ChangeScene(ChangeSceneKind kind, std::string_view scene, Parameters parameters,
                                         std::string_view transitionName) {
    if (kind == ChangeSceneKind::None) return;
    bool isBack = kind == ChangeSceneKind::Pop;
    Begin(kind, std::make_shared<SceneInfo>(std::string(scene), std::move(parameters)),
          isBack ? FindBackTransition(transitionName) : FindTransition(transitionName));
}

void SceneTransitionManager::ReloadScene(std::string_view transitionName) {
    Begin(ChangeSceneKind::Replace, GetCurrentSceneInfo(), FindTransition(transitionName));
}

const Ref<TransitionCanvas>& SceneTransitionManager::Execute(std::string_view transitionName) {
    return Execute(FindTransition(transitionName));
}

const Ref<TransitionCanvas>& SceneTransitionManager::Execute(const TransitionCanvasParams& params) {
    Begin(ChangeSceneKind::None, nullptr, params);
    return lastPanel;
}

Task<std::shared_ptr<void>> SceneTransitionManager::CoverScreen(std::string transitionName) {
    std::shared_ptr<void> cover(nullptr, [pause = RegisterPause(true)](void*) { pause->Dispose(); });
    Ref<TransitionCanvas> canvas = Execute(transitionName);
    co_await WaitWhile([canvas] { return canvas && canvas->IsTransitionNow() && !canvas->IsEndedFadeout(); });
    co_return cover;
}

Ref<TransitionCanvas> SceneTransitionManager::Execute(const ChangeSceneAction& action, bool cancelable) {
    if (IsBusy() || SceneLoader::IsLoading()) return nullptr;
    using Kind = ChangeSceneAction::Kind;
    bool isBack = cancelable || action.kind == Kind::Pop;
    TransitionCanvasParams params =
        isBack ? FindBackTransition(action.transitionName) : FindTransition(action.transitionName);
    if (cancelable) {
        params.fadeStartTime = 0;
        params.fadeoutTime = 1;
    }
    auto given =
        action.parameters.IsEmpty() ? nullptr : std::make_shared<ParameterDictionary>(action.parameters);
    auto next = action.kind == Kind::Reload ? GetCurrentSceneInfo()
                                            : std::make_shared<SceneInfo>(action.nextScene, std::move(given));
    Begin(action.kind == Kind::Push  ? ChangeSceneKind::Push
          : action.kind == Kind::Pop ? ChangeSceneKind::Pop
                                     : ChangeSceneKind::Replace,
          std::move(next), params, cancelable);
    return lastPanel;
}

void SceneTransitionManager::Begin(ChangeSceneKind kind, std::shared_ptr<SceneInfo> scene,
                                   const TransitionCanvasParams& params, bool isLedByHand) {
    if (kind != ChangeSceneKind::None && SceneLoader::IsLoading()) {
        std::string text = "Error! multiple scenes loading " + scene->sceneName;
        Log::Error(text);
        throw InvalidOperationError(text);
    }
    const Ref<TransitionCanvas>& canvas = ReadyTransitionCanvas(params);
    std::make_shared<SceneChange>(kind, std::move(scene), isLedByHand)->Begin(canvas);
}

// The way here.

std::string SceneTransitionManager::GetCurrentScene() {
    std::string list;
    for (const Ref<Scene>& scene : Scenes::Loaded()) {
        if (!list.empty()) list += ':';
        if (scene == Scenes::Active()) list += '@';
        list += scene->Name();
    }
    return list;
}

std::shared_ptr<SceneTransitionManager::SceneInfo> SceneTransitionManager::GetCurrentSceneInfo() const {
    return sceneStack.empty() ? std::make_shared<SceneInfo>(GetCurrentScene(), nullptr) : sceneStack.back();
}

SceneTransitionManager::Parameters SceneTransitionManager::GetCurrentSceneParameter() const {
    return sceneStack.empty() ? nullptr : sceneStack.back()->parameter;
}

void SceneTransitionManager::SetCurrentSceneParameter(Parameters parameters, bool removePrevious) {
    if (sceneStack.empty()) return;
    GlobalParameterManager& global = *GlobalParameterManager::Instance();
    Parameters& present = sceneStack.back()->parameter;
    if (removePrevious) global.RemoveFrom(present.get());
    present = std::move(parameters);
    global.CopyFrom(present.get());
}

void SceneTransitionManager::ClearSceneStack() {
    std::shared_ptr<SceneInfo> top = GetCurrentSceneInfo();
    sceneStack = {top};
}

void SceneTransitionManager::RemoveCurrentScene() {
    if (sceneStack.empty()) return;
    GlobalParameterManager::Instance()->RemoveFrom(sceneStack.back()->parameter.get());
    sceneStack.pop_back();
}

void SceneTransitionManager::CommitCurrentScene(ChangeSceneKind kind, const std::shared_ptr<SceneInfo>& scene,
                                                const std::shared_ptr<SceneInfo>& before) {
    if (kind == ChangeSceneKind::None) return LogSceneStack();
    if (kind == ChangeSceneKind::Push) {
        if (sceneStack.empty()) sceneStack.push_back(before);
    } else {
        RemoveCurrentScene();
    }
    std::shared_ptr<SceneInfo> top = scene;
    if (kind == ChangeSceneKind::Pop) {
        top = GetCurrentSceneInfo();
        if (scene->parameter) top->parameter = scene->parameter;
    } else {
        sceneStack.push_back(scene);
    }
    GlobalParameterManager::Instance()->CopyFrom(top->parameter.get());
    LogSceneStack();
}

void SceneTransitionManager::LogSceneStack() const {
    std::string way;
    for (const auto& each : sceneStack) way += (way.empty() ? "" : "/") + each->sceneName;
    Log::Information(way);
}

void SceneTransitionManager::ForceClearPauseAfter() {
    auto cleared = std::exchange(pauseListAfter, std::make_unique<ControlTokenTable<>>());
    cleared->Dispose();
}

// Transitions.

TransitionCanvasParams SceneTransitionManager::Find(std::string_view name, std::string_view usual) const {
    for (std::string_view wanted : {name, usual})
        if (Ref<SceneTransition> found = wanted.empty() ? nullptr : WeightedRandomChoice(std::string(wanted)))
            return found->value;
    TransitionCanvasParams fade;
    fade.transition = "Zelk/SceneTransition/FadeTransitionShader";
    fade.fadeoutTime = fade.fadeinTime = 0.25f;
    return fade;
}

TransitionCanvasParams SceneTransitionManager::FindTransition(std::string_view name) const {
    return Find(name, "DefaultTransition");
}
TransitionCanvasParams SceneTransitionManager::FindBackTransition(std::string_view name) const {
    return Find(name, "DefaultBackTransition");
}

const Ref<TransitionCanvas>& SceneTransitionManager::RequireCanvas() {
    // One that was finished in this frame has yet to tell so, which a scene change waits for.
    auto free = std::ranges::find_if(
        panels, [](const Ref<TransitionCanvas>& panel) { return panel && panel->IsFree(); });
    if (free != panels.end()) {
        lastPanel = *free;
    } else {
        lastPanel = TransitionCanvasManager::AddUI<TransitionCanvas>("TransitionCanvas",
                                                                     CanvasLayer::MatchParent::MatchParent);
        panels.push_back(lastPanel);
    }
    lastPanel->GetTransform()->SetAsLastSibling();  // Above those that still play, in the order of their use.
    RequireComponent<CanvasGroup>(lastPanel)->SetBlocksRaycasts(true);
    return lastPanel;
}

const Ref<TransitionCanvas>& SceneTransitionManager::ReadyTransitionCanvas(
    const TransitionCanvasParams& params) {
    const Ref<TransitionCanvas>& canvas = RequireCanvas();
    canvas->ClearParams();
    canvas->param = params;
    canvas->sourceTexture = nullptr;
    canvas->useCanvas = true;
    canvas->captureMaxRate = 1;
    return canvas;
}

void SceneTransitionManager::CrossFade(float seconds, const Ref<Texture>& texture) {
    TransitionCanvasParams fade;
    fade.transition = "Zelk/SceneTransition/CrossFadeTransitionShader";
    fade.fadeStartTime = fade.fadeoutTime = fade.fadeingTime = 0;
    fade.fadeinTime = seconds;
    const Ref<TransitionCanvas>& canvas = ReadyTransitionCanvas(fade);
    canvas->sourceTexture = texture;
    canvas->Begin();
}

bool SceneTransitionManager::IsTransitionNow() const {
    return std::ranges::any_of(
        panels, [](const Ref<TransitionCanvas>& panel) { return panel && panel->IsTransitionNow(); });
}

bool SceneTransitionManager::KeepsPlayerWaiting() const {
    return std::ranges::any_of(panels, [](const Ref<TransitionCanvas>& panel) {
        return panel && panel->IsTransitionNow() && !panel->LetsTouchesThrough();
    });
}

bool SceneTransitionManager::IsTransitionFadeoutNow() const {
    return std::ranges::any_of(panels, [](const Ref<TransitionCanvas>& panel) {
        return panel && panel->IsTransitionNow() && !panel->IsStartedFadein();
    });
}

bool SceneTransitionManager::IsBusy() const {
    return lastPanel && lastPanel->IsTransitionNow() && !lastPanel->IsStartedFadein();
}

}  // namespace Zelk
