#include "game/layout/watching/TakePictureState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Solid.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/sharing/LayoutScreenShotDialog.h"
#include "game/layout/watching/WarpCover.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/app/transitions/TransitionCanvas.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/LookAroundState.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/SetActiveCountRef.h"
#include "zelk/scene_objects/TransformExt.h"

using namespace Engine;
using namespace Zelk;

void LayoutMode::TakePictureState::OnInitialize() {
    LayoutMode& layout = *Parent();
    for (const Ref<ButtonElement>& button : {layout.backButton, layout.ShutterButton}) {
        // The first request decides.
        auto visibility = RequireComponent<SetActiveCountRef>(button);
        hiddenButtons.push_back(visibility->Register(false)->BindTo(Active()));
        BindActive(button->GetSceneObject());
    }
    layout.FocusMark->GetSceneObject()->SetActive(false);
    Wrap(layout.backButton->OnClick()).Subscribe(this, [this] { Return(); });
    Wrap(layout.ShutterButton->OnClick()).Subscribe(this, [this] {
        StartAsync(OnDisable(), [this] { return TakePicture(); });
    });

    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });
    OnUpdate().Subscribe(this, [this] { Trace(); });
    OnEnter().Subscribe(this, [this] {
        for (const Ref<TrainController>& train : Parent()->GetTrains())
            Wrap(train->OnWarp()).Subscribe(this, [this, &train = *train](const Ref<TrainCoach>& coach) {
                CoverWarp(train, coach, camera);
            });
    });
}

void LayoutMode::TakePictureState::Begin() {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    camera = manager.ActiveVC();
    if (!camera) return PopState();
    manager.ChangeCamera(camera, 0);
    SetPhotoFinish(true);
    if (!traceTransform)
        manager.StartLookAround([](LookAroundState& state) { state.SetResetTransform(true); });
}

void LayoutMode::TakePictureState::End() {
    SetPhotoFinish(false);
    // The state below goes on with the camera as it finds it: as it was before the picture.
    if (SingletonUtil::CreatableSingletonOnPlayMode()) {
        VirtualCameraManager::Instance()->StartNormalCamera();
        Parent()->FitToScreen();
    }
    traceTransform = nullptr;
    camera = nullptr;
}

void LayoutMode::TakePictureState::SetPhotoFinish(bool isOn) {
    if (!Parent()->cam) return;
    Parent()->cam->hasPhotoFinish = isOn;
    // Everything is sharp: nobody has said what matters.
    Parent()->cam->focusRange = {0, 1000};
}

void LayoutMode::TakePictureState::Trace() {
    if (!traceTransform || !camera) return;
    if (camera->GetTransform() != traceTransform) CopyWorldPosRotFrom(camera->GetTransform(), traceTransform);
    // One that runs beside a train would run through the hill with it.
    constexpr float room = 2;
    static const CachedLayerMask ground{"Default"};
    Solid around = Solid::Sphere(camera->GetTransform()->Position(), room);
    if (camera->follow && Physics::OverlapAny(around, {.layers = ground.Mask()}))
        camera->follow = camera->lookAt = nullptr;
}

void LayoutMode::TakePictureState::Return() {
    const Ref<TransitionCanvas>& canvas = SceneTransitionManager::Instance()->Execute("BackToEdit");
    canvas->OnStartFadein().First().Subscribe(this, [this] {
        if (Enabled()) PopState();
    });
}

Task<> LayoutMode::TakePictureState::TakePicture() {
    return LayoutScreenShotDialog::TakePicture([this](bool isHidden) {
        for (const auto& hidden : hiddenButtons) hidden->SetEnabled(isHidden);
    });
}
