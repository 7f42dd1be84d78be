/*
 * Serves train viewers one at a time, each under a turn from TakeTurn. ShowTrain clears the old
 * picture, lets Film reuse or load the layout's scene, and then joins the layout's camera to the
 * viewer's picture through a render target, which OnUpdate keeps at the picture's size. PutAway is
 * the common way back to rest after failures, releases and viewers that vanish. It touches the
 * shared state without waiting, so call it only while holding the turn or when nobody is at work.
 */
#include "game/common/layouts/TrainViewerManager.h"

#include "engine/audio/AudioListener.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/RawImage.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/layouts/ILayoutStage.h"
#include "game/common/layouts/TrainViewer.h"
#include "zelk/app/loading/LoaderUtility.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/animations/UIAnim.h"
#include "zelk/ui/animations/UIAnimUtil.h"

using namespace Engine;
using namespace Zelk;

const Type<TrainViewerManager> TrainViewerManager::type{"TrainViewerManager", Component::type};

const Ref<TrainViewerManager>& TrainViewerManager::Instance() {
    return SingletonUtil::Require<TrainViewerManager>();
}

Task<std::shared_ptr<void>> TrainViewerManager::TakeTurn() {
    // Of those that wait, the first one to look takes it.
    while (isAtWork) co_await WaitWhile([this] { return isAtWork; });
    isAtWork = true;
    // The pointer is null and carries no data, but a shared_ptr made with a deleter still calls it
    // when the last copy goes. That frees the turn on each way out of the holder, exceptions
    // included.
    co_return std::shared_ptr<void>(nullptr, [manager = Ref<TrainViewerManager>(this)](void*) {
        if (manager) manager->isAtWork = false;
    });
}

/// Nothing is left of the film, and it fades away.
static void Hide(const Ref<RawImage>& picture) {
    if (!picture) return;
    RequireComponent<UIAnim>(picture);
    UIAnimUtil::UIAnimOut(picture);
    picture->SetTexture(LoaderUtility::BlackTexture());
}

Task<> TrainViewerManager::ShowTrain(Ref<TrainViewer> viewer, std::string layoutName,
                                     std::string trainNumbers) {
    Ref<RawImage> picture = viewer->GetSceneObject()->TryGetComponent<RawImage>();
    if (layoutName.empty()) {
        Hide(picture);
        // Release takes a turn of its own, so this must happen before ShowTrain takes one;
        // otherwise it would wait for itself.
        co_return co_await Release(viewer);
    }
    std::shared_ptr<void> turn = co_await TakeTurn();
    // The viewer may have gone while it waited for its turn.
    if (!viewer) co_return;
    if (target != picture) Hide(target);
    Hide(picture);
    current = viewer;
    // Until the new film is ready there is no target, so OnUpdate leaves the picture alone.
    target = nullptr;
    try {
        co_await Film(layoutName, trainNumbers);
    } catch (const OperationCancelled&) {
        throw;
    } catch (...) {
        Log::Exception(std::current_exception(), "A train in a picture");
        PutAway();
        co_return;
    }
    // Its screen may have gone meanwhile.
    if (!viewer) co_return PutAway();
    target = picture;
    FitRenderTarget();
    UIAnimUtil::UIAnimIn(picture);
}

Task<> TrainViewerManager::Film(std::string layoutName, std::string trainNumbers) {
    // The same layout stays loaded: after "8,9", a request for "10" on it goes straight to
    // SetTrain.
    if (!scene || scene->Name() != layoutName) {
        PutAway();
        co_await LoadLayoutBase(layoutName);
    }
    ActivateAll();
    co_await layout->SetTrain(trainNumbers);
}

Task<> TrainViewerManager::LoadLayoutBase(std::string layoutName) {
    std::shared_ptr<SceneLoad> load = Scenes::Load(layoutName, {.isAdditive = true, .priority = 100});
    co_await First(load->Completed());
    if (load->HasFailed()) throw IoError("There is no layout '" + layoutName + "'.");
    scene = load->GetScene();
    // Registered before the checks below can throw, so that UnloadAll in PutAway also covers a
    // scene that proves to be no layout.
    Register(scene);
    // Must be read before the layout becomes the active scene, or PutAway would have nothing to go
    // back to.
    screen = Scenes::Active();
    Scenes::SetActive(scene);
    for (const Ref<SceneObject>& root : scene->Roots()) {
        // The screen has its own.
        if (root->TryGetComponent<EventSystem>()) Destroy(root);
        if (Ref<ILayoutStage> stage = root->TryGetComponent<ILayoutStage>()) layout = stage;
        if (auto brain = root->TryGetComponent<CameraBrain>()) mainCamera = brain->OutputCamera();
    }
    if (!layout || !mainCamera) throw InvalidOperationError("'" + layoutName + "' is no layout.");
    if (auto ears = mainCamera->GetSceneObject()->TryGetComponent<AudioListener>()) ears->SetEnabled(false);
    CameraHolder::Set();
    VirtualCameraManager::Instance()->ResetBrain();
    co_await layout->InitTrainViwer(mainCamera);
}

Task<> TrainViewerManager::UnloadAll() {
    std::shared_ptr<void> turn = co_await TakeTurn();
    PutAway();
    // By then it has gone.
    co_await WaitFrames(1);
}

Task<> TrainViewerManager::Release(Ref<TrainViewer> viewer) {
    std::shared_ptr<void> turn = co_await TakeTurn();
    // Compared only after the wait, because the request that held the turn before may have changed
    // the current viewer.
    if (viewer != current) co_return;
    PutAway();
    co_await WaitFrames(1);
}

void TrainViewerManager::PutAway() {
    Hide(target);
    // The picture already shows black, and the camera loses its target here, so neither still
    // refers to the texture when it is released.
    if (mainCamera) mainCamera->targetTexture = nullptr;
    renderTarget.Release();
    target = nullptr;
    mainCamera = nullptr;
    layout = nullptr;
    // The screen becomes active again before the layout is unloaded, unless it has gone itself.
    if (scene && screen) Scenes::SetActive(screen);
    scene = nullptr;
    SceneSet::UnloadAll();
}

void TrainViewerManager::OnUpdate() {
    if (target && mainCamera) FitRenderTarget();
    // A screen that went without a word.
    if (scene && !current && !isAtWork) PutAway();
}

void TrainViewerManager::FitRenderTarget() {
    // A picture without a RectTransform gets a default size instead of failing.
    auto* rect = dynamic_cast<RectTransform*>(target->GetTransform().Get());
    renderTarget.Create(Size2D(rect ? rect->Rect().Size() : Vector2()));
    mainCamera->targetTexture = renderTarget.Raw();
    target->SetTexture(renderTarget.Raw());
}
