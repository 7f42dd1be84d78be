#include "zelk/app/scenes/SceneChange.h"

#include "engine/assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/device/Device.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/Canvas.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/app/scenes/SceneTransitionTrigger.h"
#include "zelk/app/time/TimeScaleManager.h"
#include "zelk/core/pools/StopwatchPool.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/layers/UIScreenOverlayHiddenManager.h"

namespace Zelk {

const Type<SceneTransitionTrigger> SceneTransitionTrigger::type{"Zelk::SceneTransitionTrigger",
                                                                Component::type};

/// Templates outlive their scenes, so that the next one comes sooner; but not where memory runs short.
static void CheckMemory() {
    constexpr double plenty = 0.75;
    MemoryFigures memory = Device::Current().Memory();
    if (double(memory.used) <= plenty * double(memory.limit)) return;
    Stopwatch watch;
    watch.Start();
    Assets::UnloadUnused();
    Log::Information(Format("UnloadUnusedAssets & GC {0}ms", int(watch.Elapsed() * 1000)));
}

SceneChange::SceneChange(Kind kind, std::shared_ptr<SceneInfo> scene, bool isLedByHand)
    : kind(kind),
      scene(std::move(scene)),
      isLedByHand(isLedByHand),
      loader(std::make_shared<SceneLoader>(ListFor(kind, this->scene))) {
    before = SceneTransitionManager::Instance()->GetCurrentSceneInfo();
}

std::string SceneChange::ListFor(Kind kind, const std::shared_ptr<SceneInfo>& scene) {
    if (kind != Kind::Pop) return scene ? scene->sceneName : "";
    const auto& stack = SceneTransitionManager::Instance()->sceneStack;
    return stack.size() >= 2 ? stack[stack.size() - 2]->sceneName : "";
}

void SceneChange::Begin(const Ref<TransitionCanvas>& canvas) {
    canvas->IsSceneChange = loader->IsSceneChange();
    hidesUI = canvas->GetSceneObject()->TryGetComponentInParents<Canvas>(true)->Root().Mode() !=
              CanvasMode::Overlay;
    camera = CameraHolder::Main();
    if (loader->IsSceneLoad()) loader->PreStartLoading();

    InputMonitor::Instance()->DisableCurrentActiveType();
    untilEnd.AddPostProcess([monitor = InputMonitor::Instance()] {
        if (monitor) monitor->EnableCurrentActiveType();  // The program may be ending.
    });
    untilEnd.AddDispose(ScreenResolutionManager::Instance()->RegisterResolutionLock(hidesUI));
    if (loader->IsSceneChange()) {
        auto time = TimeScaleManager::Instance()->Register({.priority = 2147483647});
        slowdown = time;
        untilArrival.AddDispose(time);
        untilArrival.AddDispose(SceneLoadingMark::Instance()->Register(true));
        canvas->OnFadeoutProgress()
            .Subscribe([time](float progress) {
                time->SetParams([&](TimeScaleManager::Params& params) { params.timeScale = 1 - progress; })
                    ->SetEnabled();
            })
            .Detach();
    }

    // The canvas keeps its listeners, and they keep this, until its next use.
    auto self = shared_from_this();
    if (!isLedByHand) canvas->OnStartFadeoutAsync(PutThingsAway);
    canvas->OnStartFadeout().Subscribe([self] { self->Cover(); }).Detach();
    canvas->OnEndFadeout()
        .Subscribe([self] {
            if (self->loader->IsSceneLoad())
                StartTaskEndingWith(SceneTransitionManager::Instance(), [self] { return self->Load(); });
        })
        .Detach();
    canvas->OnCancelFadeout().Subscribe([self] { self->CallOff(); }).Detach();
    canvas->OnFadinPred([self] {
        return self->loader->IsDone() && !SceneTransitionManager::Instance()->pauseList.Enabled();
    });
    canvas->OnStartFadein().Subscribe([self] { self->Arrive(); }).Detach();
    canvas->OnFadinAfterPred([] { return !SceneTransitionManager::Instance()->pauseListAfter->Enabled(); });
    canvas->OnEndFadein()
        .Subscribe([self] {
            if (self->hasArrived) self->Finish();
        })
        .Detach();
    canvas->Begin();
}

Task<> SceneChange::PutThingsAway() {
    for (const Ref<SceneTransitionTrigger>& trigger : Scenes::FindAll<SceneTransitionTrigger>())
        if (trigger) co_await trigger->OnSceneChange();
}

Task<> SceneChange::Load() {
    if (isLedByHand) {
        // Some of them wait for game time.
        if (slowdown) slowdown->SetEnabled(false);
        co_await Async(PutThingsAway);
        if (slowdown) slowdown->SetEnabled();
    }
    loader->OnSceneLoaded().Subscribe([this](const Ref<Scene>&) { HideUI(); }).Detach();
    if (loader->IsSceneChange()) CheckMemory();
    loader->StartLoading();
}

void SceneChange::HideUI() {
    if (hidesUI) UIScreenOverlayHiddenManager::Instance()->UpdateHide(true);
}

void SceneChange::Cover() {
    if (hidesUI) untilArrival.AddDispose(UIScreenOverlayHiddenManager::Instance()->Register(32767, true));
    HideUI();
    if (camera) camera->SetEnabled(false);
    CameraHolder::Set();
}

void SceneChange::ShowGame() {
    if (camera) camera->SetEnabled(true);
    untilArrival.DestroyAllResources();
}

void SceneChange::CallOff() {
    loader->Cancel();
    ShowGame();
    if (loader->IsSceneLoad()) loader->FinishLoading();
    CameraHolder::Set();
    untilEnd.DestroyAllResources();
}

void SceneChange::Arrive() {
    if (!loader->IsDone()) {
        // The canvas was stopped, but the old scenes may be gone already.
        StartTaskEndingWith(SceneTransitionManager::Instance(),
                            [self = shared_from_this()] { return self->ArriveWhenLoaded(); });
        return;
    }
    hasArrived = true;
    if (loader->HasFailed())
        Log::Error("The scene change is called off, and the player stays where he was.");
    else
        SceneTransitionManager::Instance()->CommitCurrentScene(kind, scene, before);
    ShowGame();
    if (loader->IsSceneLoad()) loader->FinishLoading();
    CameraHolder::Set();
}

Task<> SceneChange::ArriveWhenLoaded() {
    co_await WaitUntil([this] { return loader->IsDone(); });
    Arrive();
    Finish();
}

void SceneChange::Finish() {
    untilEnd.DestroyAllResources();
    SceneTransitionManager& manager = *SceneTransitionManager::Instance();
    if (loader->IsBroken() && manager.StackSize() > 1 && !SceneLoader::IsLoading()) manager.PopScene();
}

}  // namespace Zelk
