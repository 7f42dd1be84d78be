#include "samples/CameraShow.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/SceneObject.h"
#include "input/cameras/FreeLookState.h"
#include "input/cameras/LookAroundState.h"
#include "input/cameras/TranslateScaleCameraState.h"
#include "input/cameras/VirtualCameraManager.h"
#include "scene_objects/FindObjects.h"

using namespace Engine;
using namespace Zelk;

const Type<CameraShow> CameraShow::type{"CameraShow",
                                        Component::type,
                                        {{"front", &CameraShow::front},
                                         {"above", &CameraShow::above},
                                         {"platform", &CameraShow::platform},
                                         {"Orbit", &CameraShow::Orbit},
                                         {"Ride", &CameraShow::Ride},
                                         {"Map", &CameraShow::Map},
                                         {"Slide", &CameraShow::Slide},
                                         {"Device", &CameraShow::Device}}};

static constexpr float glide = 1;

void CameraShow::OnStart() { VirtualCameraManager::Instance()->SetEnableGamepad(true); }

void CameraShow::Orbit() {
    VirtualCameraManager::Instance()->ChangeCamera(front, glide);
    VirtualCameraManager::Instance()->StartFreeLook([](FreeLookState& state) {
        // Never below the table.
        state.SetClampSettings(-1, 60, -8, 1, 1000).SetTranslateVelocity(20).SetResetTransform(true);
    });
}

void CameraShow::Ride() {
    Ref<SceneObject> seat = TryFind("%InteriorView");
    if (!seat) return;  // The train is still being put together.
    VirtualCameraManager::Instance()->ChangeCamera(seat->TryGetComponent<VirtualCamera>(), 0);
    VirtualCameraManager::Instance()->StartLookAround();
}

void CameraShow::Map() {
    VirtualCameraManager::Instance()->ChangeCamera(above, glide);
    VirtualCameraManager::Instance()->StartMapCamera();
}

void CameraShow::Slide() {
    VirtualCameraManager::Instance()->ChangeCamera(front, glide);
    VirtualCameraManager::Instance()->StartTranslateScaleCameraState([](TranslateScaleCameraState& state) {
        state.SetResetTransform(true)
            .SetTranslateLimit(30, 10)
            .SetScaleLimit(0.3f, 1.5f)
            .SetTranslateSpeed(20);
    });
}

void CameraShow::Device() {
    VirtualCameraManager::Instance()->ChangeCamera(platform, glide);
    VirtualCameraManager::Instance()->StartGyroLookAround();
}
