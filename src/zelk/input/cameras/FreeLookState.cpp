/*
 * Lets the player circle the camera round a pivot by touch or gamepad. OnInitialize ties the
 * inputs to their handlers; Begin puts the pivot on what the camera looks at, and End releases the
 * camera. The rotator turns the pivot and Move shifts it, while PlaceCamera puts the camera where
 * the dummy target is and aims it at the pivot. Turning and moving do nothing while there is no
 * camera.
 */
#include "zelk/input/cameras/FreeLookState.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

// Clears what an earlier use has set, so it belongs at the head of a chain of setters. The side,
// up and down clamps are handed over in Begin and have to be set by then; offset, velocity and
// bounds are read at each use.
FreeLookState& FreeLookState::InitializeSettings() {
    vFreeLookSettings = {};
    resetTransformSetting = false;
    return *this;
}
FreeLookState& FreeLookState::SetClampSettings(float side, float up, float down, float near, float far) {
    vFreeLookSettings.sideClamp = side;
    vFreeLookSettings.upClamp = up;
    vFreeLookSettings.downClamp = down;
    vFreeLookSettings.nearClamp = near;
    vFreeLookSettings.farClamp = far;
    return *this;
}
FreeLookState& FreeLookState::SetTranslateVelocity(float velocity) {
    vFreeLookSettings.translateVelocity = velocity;
    return *this;
}
FreeLookState& FreeLookState::SetBounds(const Bounds& bounds) {
    vFreeLookSettings.bounds = bounds;
    return *this;
}
FreeLookState& FreeLookState::SetLookAtOffset(Vector3 offset) {
    vFreeLookSettings.offsetLookat = offset;
    return *this;
}
FreeLookState& FreeLookState::SetResetTransform(bool resets) {
    resetTransformSetting = resets;
    return *this;
}

void FreeLookState::OnInitialize() {
    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });
    OnUpdate().Subscribe(this, [] { TakeStick(); });

    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    Wrap(panel->OnSingleUpdate()).Subscribe(this, [this](const TouchEventData* touch) { Turn(touch); });
    Wrap(panel->OnPinch()).Subscribe(this, [this](const PinchEventData& pinch) {
        Parent()->MultFollowZoomScale(pinch.ScaleFactor());
        // A factor of 1.005 still zooms, but is too little to count as operating.
        if (std::abs(pinch.ScaleFactor() - 1) > 0.01f) TellOperating();
    });
    const Ref<GamepadMapCameraAssist>& gamepad = Parent()->gamepadMapCameraAssist;
    Wrap(gamepad->OnRotation()).Subscribe(this, [this](Vector2 stick) { Turn(stick); });
    Wrap(gamepad->OnTranslation()).Subscribe(this, [this](Vector2 stick) {
        if (!IsSelecting()) Move(stick);
    });
    Wrap(gamepad->OnZoom()).Subscribe(this, [this](float zoom) {
        // A zoom of 1 in a frame of 0.02 seconds multiplies the scale by 1.02.
        Parent()->MultFollowZoomScale(1 + zoom * Time::Delta());
    });
}

void FreeLookState::Begin() {
    Parent()->gamepadMapCameraAssist->SetEnable(true);
    if (!RememberCamera()) return;
    Ref<VirtualCamera> camera = Camera();
    Vector3 position = camera->GetTransform()->Position();
    std::optional<Vector3> center = FindAim();
    if (!center) center = Parent()->FindPointInView();
    constexpr float somewhereAhead = 10;
    if (!center) center = Parent()->GetWorldRay().At(somewhereAhead);
    TakePivot();
    // The pivot looks back at the camera, so the dummy, as far along its z as the camera is away,
    // lies where the camera already stands and nothing jumps.
    Parent()->Pivot()->SetPose(*center, Quaternion::LookRotation(position - *center));
    Parent()->FreeRotateLookAtDummyTarget()->SetLocalPosition({0, 0, Distance(position, *center)});

    const FreeLookSettings& settings = vFreeLookSettings;
    StartRotator(1, {settings.sideClamp, settings.upClamp, settings.downClamp}, true);
    camera->lookAt = nullptr;
    auto zoom = RequireComponent<KinomaFollowZoom2>(camera);
    zoom->Scale = 1;
    zoom->EnableSize = false;
    // Without a touch this still applies the limits, so the camera is first placed within them.
    Parent()->rotator.Update(nullptr);
    PlaceCamera();
}

void FreeLookState::End() {
    Parent()->gamepadMapCameraAssist->SetEnable(false);
    Parent()->rotator.Stop();
    glide.Kill();
    ReleaseCamera(resetTransformSetting);
}

void FreeLookState::PlaceCamera() {
    const Ref<Transform>& place = Camera()->GetTransform();
    place->SetPosition(Parent()->FreeRotateLookAtDummyTarget()->Position());
    place->LookAt(Parent()->Pivot()->Position() + vFreeLookSettings.offsetLookat);
}

void FreeLookState::Turn(const TouchEventData* touch) {
    if (!Camera()) return;
    CameraLookAroundRotator& rotator = Parent()->rotator;
    // At a zoom scale of 2 the same finger movement turns it half as far.
    if (touch) rotator.angleFactor = 1 / Parent()->GetFollowZoomScale();
    rotator.Update(touch);
    // The spin after a release does not count as operating.
    if (touch && rotator.IsOperating()) TellOperating();
    PlaceCamera();
}

void FreeLookState::Turn(Vector2 stick) {
    if (!Camera()) return;
    constexpr float degreesPerSecond = 150;
    // A full stick makes 3 degrees in a frame of 0.02 seconds. This turns just the rotator's
    // target; the camera follows at the next PlaceCamera.
    Parent()->rotator.Update(*Camera()->GetTransform(), stick * (Time::Delta() * degreesPerSecond));
    if (Parent()->rotator.IsOperating()) TellOperating();
}

void FreeLookState::Move(Vector2 stick) {
    if (!Camera()) return;
    const Ref<Transform>& place = Camera()->GetTransform();
    // The pivot goes against the stick, so that the scene in the picture goes with it.
    Vector3 way = place->Right() * -stick.x + place->Up() * -stick.y;
    Vector3 center =
        Parent()->Pivot()->Position() + way * (Time::Delta() * vFreeLookSettings.translateVelocity);
    Parent()->Pivot()->SetPosition(HeldIn(vFreeLookSettings.bounds, center));
    PlaceCamera();
}

void FreeLookState::Translate(Vector3 targetPosition, float seconds) {
    if (!Camera()) return;
    Ref<Transform> pivot = Parent()->Pivot(), camera = Camera()->GetTransform();
    Vector3 distance = targetPosition - pivot->Position();
    auto move = [pivot, camera, gone = Vector3()](Vector3 way) mutable {
        // Adds only what is new since the last step, so that turns and moves made meanwhile are
        // kept: when the way grows from 4 m to 6 m, pivot and camera both go 2 m on.
        pivot->SetPosition(pivot->Position() + way - gone);
        camera->SetPosition(camera->Position() + way - gone);
        gone = way;
    };
    glide.Kill();
    glide = Tween::To([] { return Vector3(); }, move, distance, seconds).EndWith(camera);
}

}  // namespace Zelk
