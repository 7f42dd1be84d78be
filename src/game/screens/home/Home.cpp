#include "game/screens/home/Home.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/layouts/ILayoutStage.h"
#include "game/common/layouts/MyFavoriteLayoutSaveData.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/master_data/MLayoutBase.h"
#include "zelk/app/scenes/SceneDontUnloadManager.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/objects/ObjectDestroyer.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/covers/ScreenCover.h"

using namespace Zelk;

const Type<Home> Home::type{"Home",
                            Component::type,
                            {{"GotoPuzzleButton", &Home::GotoPuzzleButton, Bind{"%GotoPuzzleButton"}},
                             {"GotoLayoutButton", &Home::GotoLayoutButton, Bind{"%GotoLayoutButton"}},
                             {"GotoGallaryButton", &Home::GotoGallaryButton, Bind{"%GotoGallaryButton"}},
                             {"GotoOptionButton", &Home::GotoOptionButton, Bind{"%GotoOptionButton"}},
                             {"trainCamera", &Home::trainCamera}}};

void Home::OnCreate() { MirokSceneInitializer::Awake(); }

void Home::OnStart() {
    AsyncForget(this, [this] { return Open(); });
    AsyncForget(this, [this] { return FitPictures(); });
}

Task<> Home::Open() {
    Scenes::SetActive(GetSceneObject()->GetScene());
    SceneTransitionManager::Instance()->ClearSceneStack();
    BindProperties(this, {.nestCall = true});
    ObjectDestroyer untilShown;
    untilShown.AddDispose(SceneLoadingMark::Instance()->Register(true));
    untilShown.AddDispose(SceneTransitionManager::Instance()->RegisterPauseAfter(true));

    PrepareGamepad();
    MirokAudioManager::Instance()->Play("b_home");
    ConnectButtons();
    co_await ShowLayout();
}

void Home::PrepareGamepad() {
    InputMonitor& monitor = *InputMonitor::Instance();
    monitor.RegisterPrioritySelectable(true, GotoPuzzleButton);
    monitor.SetCursor("Pin");
    monitor.SetCursorAnim(true);
    // Fingers would wonder why it is marked.
    if (monitor.IsGamePadMode()) EventSystem::Current()->SetSelected(GotoPuzzleButton);
}

void Home::ConnectButtons() {
    struct Way {
        const Ref<SceneObject>& button;
        const char* scene;
    };
    for (const Way& way : {Way{GotoPuzzleButton, "SelectPuzzle"}, Way{GotoGallaryButton, "Gallary"},
                           Way{GotoLayoutButton, "SelectLayout"}, Way{GotoOptionButton, "Option"}})
        UISimpleButtonExt::OnClick(way.button).Subscribe(this, [scene = way.scene] {
            SceneTransitionManager::Instance()->PushScene(scene);
        });
}

// The layout behind it.

Task<> Home::ShowLayout() {
    ObjectDestroyer untilShown;
    untilShown.AddDispose(LoadingMark::Instance()->Register(true));
    // A transition hides it already, and would become grey.
    bool isHidden = SceneTransitionManager::Instance()->IsTransitionNow();
    untilShown.AddDispose(ScreenCover::Instance()->Register(isHidden ? 0 : 0.5f, true));
    try {
        co_await LoadLayout();
    } catch (const OperationCancelled&) {
        throw;
    } catch (...) {
        Log::Exception(std::current_exception(), "There is no layout behind the home screen");
    }
    if (!layout) co_return;
    SceneDontUnloadManager::Instance()->ActivateAll();
    layout->Review();
}

Task<> Home::LoadLayout() {
    std::int32_t id = MyFavoriteLayoutSaveData::Instance()->Id();
    layoutLoad = Scenes::Load(MLayoutBase::FromId(id).ModelName, {.isAdditive = true, .priority = 100});
    co_await First(layoutLoad->Completed());
    if (layoutLoad->HasFailed()) co_return;  // The log says why.
    layout = TakeIn(layoutLoad->GetScene());
    if (!layout) co_return;
    // From now on the layout's own camera shows it.
    if (trainCamera) trainCamera->SetActive(false);
    if (Ref<Camera> camera = Camera::Main()) camera->hasPhotoFinish = true;
    VirtualCameraManager::Instance()->ResetBrain();
    // In this frame, so that the layout knows it before it starts.
    co_await layout->InitViewOnly(id);
}

Ref<ILayoutStage> Home::TakeIn(const Ref<Scene>& scene) {
    Ref<ILayoutStage> found;
    for (const Ref<SceneObject>& root : scene->Roots()) {
        if (Ref<ILayoutStage> stage = root->TryGetComponent<ILayoutStage>()) found = stage;
        // This screen has its own.
        if (root->TryGetComponent<EventSystem>()) DestroyNow(root);
    }
    Scenes::SetActive(scene);
    return found;
}

Task<> Home::FitPictures() {
    constexpr float aside = 0.24f;  // Of half the screen.
    constexpr float nearest = 3, farthest = 110;
    while (true) {
        co_await WaitAfterLateUpdate();
        Ref<Camera> camera = layout ? Camera::Main() : nullptr;
        if (!camera) continue;
        camera->ResetProjection();
        Matrix4x4 projection = camera->Projection();
        projection.columns[2].x -= aside * projection.columns[2].w;
        camera->SetProjection(projection);
        // From above, the whole board is sharp. The narrower the screen, the higher that camera is.
        camera->focusRange = {nearest, std::max(farthest, 2 * camera->GetTransform()->Position().y)};
    }
}

// Leaving.

void Home::OnDisable() {
    if (Ref<VirtualCameraManager> cameras = SingletonUtil::TryGet<VirtualCameraManager>())
        cameras->StartNormalCamera();
    if (Ref<SceneDontUnloadManager> kept = SingletonUtil::TryGet<SceneDontUnloadManager>())
        kept->DeactivateAll();
}

void Home::OnDestroy() {
    if (!layoutLoad) return;
    layoutLoad->Cancel();
    Scenes::Unload(layoutLoad->GetScene());
}
