#include "zelk/input/cameras/LookAroundState.h"

#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {

LookAroundState& LookAroundState::InitializeSettings() {
    vLookAroundSettings = {};
    lookAroundResetTransformSetting = false;
    return *this;
}
LookAroundState& LookAroundState::SetClamp(float side, float up, float down) {
    vLookAroundSettings = {side, up, down};
    return *this;
}
LookAroundState& LookAroundState::SetResetTransform(bool resets) {
    lookAroundResetTransformSetting = resets;
    return *this;
}

void LookAroundState::OnInitialize() {
    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });

    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    Wrap(panel->OnSingleUpdate()).Subscribe(this, [this](const TouchEventData* touch) { Turn(touch); });
    Wrap(panel->OnPinch()).Subscribe(this, [this](const PinchEventData& pinch) {
        Zoom(pinch.ScaleFactor());
    });
    const Ref<GamepadLookAroundCameraAssist>& gamepad = Parent()->gamepadLookAroundCameraAssist;
    Wrap(gamepad->OnRotation()).Subscribe(this, [this](Vector2 stick) { Turn(stick); });
    Wrap(gamepad->OnZoom()).Subscribe(this, [this](float zoom) { ZoomWithStick(zoom); });
}

void LookAroundState::Begin() {
    Parent()->gamepadLookAroundCameraAssist->SetEnable(true);
    if (!RememberCamera()) return;
    BeginLookAround(vLookAroundSettings);
}

void LookAroundState::End() {
    Parent()->gamepadLookAroundCameraAssist->SetEnable(false);
    Parent()->rotator.Stop();
    ReleaseCamera(lookAroundResetTransformSetting);
}

}  // namespace Zelk
