#include "game/layout/watching/ViewState.h"

#include "engine/cameras/VirtualCamera.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;
using namespace Zelk;

void LayoutMode::ViewState::OnInitialize() {
    RegisterWaysOut(*this, *Parent());
    BindActive(Parent()->TutorialButtonLayoutMode);
    RegisterCameraButtons(*this, *Parent());
    RegisterTakePictureStateButton(*this, *Parent());

    cameras = Parent()->GetViewCameras();
    cameras.insert(cameras.begin(), Parent()->GetFirstPosCamera());
    OnEnable().Subscribe(this, [this] {
        index = -1;
        NextCamera();
    });
    OnDisable().Subscribe(this, [] {
        if (!SingletonUtil::CreatableSingletonOnPlayMode()) return;
        VirtualCameraManager::Instance()->SetEnableGamepad(false);
        VirtualCameraManager::Instance()->StartNormalCamera();
    });
}

void LayoutMode::ViewState::NextCamera() {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    index = (index + 1) % int(cameras.size());
    manager.ChangeCamera(cameras[std::size_t(index)], 0);
    manager.SetEnableGamepad(index == 0);
    if (index == 0)
        LookDown();
    else
        manager.StartLookAround();
}

void LayoutMode::ViewState::LookDown() {
    VirtualCameraManager& manager = *VirtualCameraManager::Instance();
    Ray view = manager.GetWorldRay();
    // A camera that looks at the horizon sees the ground a little lower.
    Ray lower{view.origin, Normalized(Vector3{view.direction.x, -1, view.direction.z})};
    for (Ray ray : {view, lower}) {
        float distance = 0;
        if (!Plane{}.Raycast(ray, distance)) continue;
        manager.ChangeLookAt(ray.At(distance), 0);
        break;
    }
    Parent()->StartMapCamera();
}
