/*
 * Lets touch and gamepad turn and zoom a camera from where it stands. Enabling the state runs
 * Begin, which takes over the camera and starts the parent's rotator; input events then feed that
 * rotator and the parent's zoom scale, and disabling runs End, which gives the camera back. The
 * clamps are read in Begin and the reset flag in End, so set the clamps before enabling.
 */
#include "input/cameras/LookAroundState.h"

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "input/gamepad/GamepadCameraAssist.h"
#include "input/touch/ScreenTouchPanel.h"
#include "input/touch/TouchPanel.h"

namespace Zelk {

// Restores the defaults, so that settings from an earlier use do not carry over; the setters can
// be chained after it.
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

// The touch panel and the parent's gamepad assist must exist by now, as both are dereferenced
// here.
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
    Wrap(gamepad->OnZoom()).Subscribe(this, [this](float zoom) {
        if (!Camera()) return;
        // Scaling by frame time makes zoom a rate: 0.5 over 0.02 seconds multiplies the scale by
        // 1.01.
        Parent()->MultFollowZoomScale(1 + zoom * Time::Delta());
        TellOperating();
    });
}

void LookAroundState::Begin() {
    Parent()->gamepadLookAroundCameraAssist->SetEnable(true);
    // Without a camera the rest is skipped, but the gamepad assist is already on; End switches it
    // off.
    if (!RememberCamera()) return;
    AimPivotFromCamera();
    const LookAroundSettings& settings = vLookAroundSettings;
    StartRotator(10, {settings.sideClamp, settings.upClamp, settings.downClamp}, false);
    if (Camera()->GetTransform()->Parent())
        CarryPivot();
    else
        Parent()->Pivot()->SetParent(nullptr);
    Camera()->lookAt = Parent()->FreeRotateLookAtDummyTarget();
    Parent()->ForceUpdate100();
}

void LookAroundState::End() {
    Parent()->gamepadLookAroundCameraAssist->SetEnable(false);
    Parent()->rotator.Stop();
    ReleaseCamera(lookAroundResetTransformSetting);
}

// A null touch still reaches the rotator, but does not count as operating.
void LookAroundState::Turn(const TouchEventData* touch) {
    if (!Camera()) return;
    Parent()->Pivot()->SetPosition(Camera()->GetTransform()->Position());
    Parent()->rotator.Update(touch);
    if (touch && Parent()->rotator.IsOperating()) TellOperating();
}

void LookAroundState::Turn(Vector2 stick) {
    if (!Camera()) return;
    constexpr float degreesPerSecond = 200;
    // A full stick over 0.02 seconds turns 4 degrees at zoom scale 1, and 2 degrees at 0.5.
    float degrees = Time::Delta() * degreesPerSecond * Parent()->GetFollowZoomScale();
    Parent()->rotator.Update(*Camera()->GetTransform(), stick * degrees);
    if (Parent()->rotator.IsOperating()) TellOperating();
}

void LookAroundState::Zoom(float factor) {
    // Ignores tiny pinches: 1.005 is dropped, 1.02 counts. Dropped factors are not added up.
    if (std::abs(factor - 1) <= 0.01f) return;
    Parent()->MultFollowZoomScale(factor);
    TellOperating();
}

}  // namespace Zelk
