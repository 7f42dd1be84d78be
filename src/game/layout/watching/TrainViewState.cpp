#include "game/layout/watching/TrainViewState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/SceneObject.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "game/layout/watching/TakePictureState.h"
#include "game/layout/watching/WarpCover.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

void LayoutMode::TrainViewState::OnInitialize() {
    CameraRowState::OnInitialize();
    RegisterTakePictureStateButton(*this, *Parent(), [this](TakePictureState& photo) {
        photo.SetTraceTransform(currentCam ? currentCam->GetTransform() : nullptr);
    });

    OnEnter().Subscribe(this, [this] { Begin(); });
    OnResume().Subscribe(this, [this] {
        if (currentCam) LookAround();
    });
    OnLeave().Subscribe(this, [this] {
        if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
        Release();
        Parent()->SetTrainOuterLightingSetting();
    });
}

void LayoutMode::TrainViewState::Begin() {
    CollectCameras();
    UpdateViewCamera();
    if (viewCameras.empty())
        AsyncForget(this, [] {
            return MirokDialogManager::ShowMessageDialog(
                TextUtil::Localized("text/カメラがセットされている電車が一つも配置されていません"));
        });
    for (const Ref<TrainController>& train : Parent()->GetTrains())
        Wrap(train->OnWarp()).Subscribe(this, [this, &train = *train](const Ref<TrainCoach>& coach) {
            CoverWarp(train, coach, currentCam);
        });
}

void LayoutMode::TrainViewState::CollectCameras() {
    viewCameras.clear();
    nowCameraIndex = 0;
    for (const Ref<TrainController>& train : Parent()->GetTrains())
        for (const Ref<TrainCoach>& coach : train->GetTrainCoachs())
            for (const Ref<VirtualCamera>& camera :
                 coach->GetSceneObject()->GetComponentsInChildren<VirtualCamera>(true))
                viewCameras.push_back(camera);
}

void LayoutMode::TrainViewState::UpdateViewCamera() {
    if (viewCameras.empty()) return;
    Release();
    currentCam = viewCameras[std::size_t(nowCameraIndex)];
    if (!currentCam) return;
    seat = RememberedCamera(currentCam);
    LookAround();
}

void LayoutMode::TrainViewState::LookAround() {
    VirtualCameraManager::Instance()->ChangeCamera(currentCam, 0);
    Parent()->SetTrainInnerLightingSetting();
    VirtualCameraManager::Instance()->StartLookAround();
}

void LayoutMode::TrainViewState::Release() {
    // Ends the look around, which has its hand on the camera.
    VirtualCameraManager::Instance()->StartNormalCamera();
    if (std::exchange(currentCam, nullptr)) seat.GiveBack();
}
