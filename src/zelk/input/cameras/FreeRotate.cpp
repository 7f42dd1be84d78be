#include "zelk/input/cameras/FreeRotate.h"

#include <algorithm>

#include "engine/base/Task.h"
#include "engine/scene/Transform.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {

const Type<FreeRotate> FreeRotate::type{"Zelk::FreeRotate", CameraStep::type};
const Type<FreeRotateCamera> FreeRotateCamera::type{"Zelk::FreeRotateCamera", Component::type};

void FreeRotate::OnStart() {
    SetRotation(GetTransform()->Rotation());
    ScreenTouchPanel::Instance()->OnSingleDrag().Subscribe(this, [this](const TouchEventData& touch) {
        if (!IsEnabled()) return;
        constexpr float slowness = 0.01f, steepest = 80;
        Vector2 velocity = touch.GetScreenVelocity() * slowness;
        newAngle.y -= velocity.x;
        newAngle.x = std::clamp(newAngle.x + velocity.y, -steepest, steepest);
    });
}

void FreeRotate::Change(const VirtualCamera& /*camera*/, CameraState& state, float /*dt*/) {
    state.rawOrientation = Quaternion::Euler(newAngle);
}

void FreeRotate::LookAt(Vector3 point) {
    SetRotation(Quaternion::LookRotation(point - GetTransform()->Position()));
}

void FreeRotate::SetRotation(Quaternion rotation) {
    newAngle = rotation.ToEuler();
    // Looking up a little is below 0, or the next drag would find it far too steep.
    newAngle.x = TurnBetween(0, newAngle.x);
}

void FreeRotateCamera::OnStart() {
    StartTaskEndingWith(this, []() -> Task<> {
        co_await WaitFrames(2);  // Then a virtual camera is shown.
        VirtualCameraManager::Instance()->StartLookAround();
    });
}

}  // namespace Zelk
