#include "zelk/input/cameras/GyroLookAroundState.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Motion.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {

GyroLookAroundState& GyroLookAroundState::InitializeSettings() {
    lookAroundResetTransformSetting = false;
    // The output camera may still be on its way there.
    if (Camera()) startRot = Quaternion::Euler({0, Camera()->GetTransform()->Rotation().ToEuler().y, 0});
    return *this;
}
GyroLookAroundState& GyroLookAroundState::SetResetTransform(bool resets) {
    lookAroundResetTransformSetting = resets;
    return *this;
}

Quaternion GyroLookAroundState::R2L(Quaternion attitude) {
    return {-attitude.x, -attitude.z, -attitude.y, attitude.w};
}

void GyroLookAroundState::OnInitialize() {
    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });
    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    Wrap(panel->OnSingleUpdate()).Subscribe(this, [this](const TouchEventData*) { Aim(); });
    Wrap(panel->OnPinch()).Subscribe(this, [this](const PinchEventData& pinch) {
        Parent()->MultFollowZoomScale(pinch.ScaleFactor());
        if (std::abs(pinch.ScaleFactor() - 1) > 0.01f) TellOperating();
    });
}

void GyroLookAroundState::Begin() {
    gyroBool = Motion::HasGyroscope();
    if (gyroBool) Motion::SetEnabled(true);
    if (!RememberCamera()) return;
    AimPivotFromCamera();
    Camera()->lookAt = Parent()->FreeRotateLookAtDummyTarget();
}

void GyroLookAroundState::End() {
    if (gyroBool) Motion::SetEnabled(false);
    ReleaseCamera(lookAroundResetTransformSetting);
}

void GyroLookAroundState::Aim() {
    if (!Camera()) return;
    Ref<Transform> pivot = Parent()->Pivot();
    pivot->SetPosition(Camera()->GetTransform()->Position());
    if (!gyroBool) return;
    // A device that lies on the table looks down.
    pivot->SetRotation(Quaternion::Euler({90, 180, 0}));
    pivot->SetLocalRotation(startRot * R2L(Motion::Attitude()) * pivot->LocalRotation());
}

}  // namespace Zelk
