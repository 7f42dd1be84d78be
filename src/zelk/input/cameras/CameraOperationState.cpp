/*
 * Steers the active virtual camera through the manager's pivot: the rotator turns the pivot, and a
 * point hanging from it shows the camera where to look. RememberCamera comes first, then the pivot
 * is taken or aimed, then each frame turns and zooms, and ReleaseCamera at the end restores the
 * camera or leaves it looking where it was. Pivot, rotator and the held camera belong to the
 * manager, so one state takes them over from the last.
 */
#include "zelk/input/cameras/CameraOperationState.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/input/cameras/AutoChildSeparator.h"
#include "zelk/input/gamepad/InputMonitor.h"

namespace Zelk {
namespace {

void Carry(const Ref<Transform>& carrier, const Ref<Transform>& carried) {
    carried->SetParent(carrier);
    AutoChildSeparator::Register(carrier->GetSceneObject(), carried->GetSceneObject());
}

}  // namespace

bool CameraOperationState::RememberCamera() {
    const Ref<VirtualCamera>& camera = Camera();
    if (!camera) return false;
    Parent()->held = camera;
    Parent()->EndMove(camera);
    before = RememberedCamera(camera);
    return true;
}

void CameraOperationState::TakePivot() {
    // An earlier state may have left this camera looking at the pivot's point, which moves from now on.
    VirtualCameraManager::LetGo(Parent()->FreeRotateLookAtDummyTarget());
    // Remembered again after letting go, so that giving back does not aim the camera at the
    // pivot's moving point.
    before = RememberedCamera(Camera());
    if (Ref<Transform> carrier = Camera()->GetTransform()->Parent()) return Carry(carrier, Parent()->Pivot());
    Parent()->Pivot()->SetParent(nullptr);
    // The scene in which it was made may go before that of the camera.
    Parent()->Pivot()->GetSceneObject()->Persist();
}

std::optional<Vector3> CameraOperationState::FindAim() const {
    const Ref<Transform>& target = Camera()->lookAt;
    if (!target) return std::nullopt;
    // What the last state has turned to, a dummy on a train or the pivot's point, need not be in the middle
    // yet. The view stays as it is.
    bool isLeft =
        target == Parent()->FreeRotateLookAtDummyTarget() ||
        (target->GetSceneObject()->Name() == VirtualCameraManager::lookAtDummyName && target->Parent());
    Ray view = Parent()->GetWorldRay();
    // With the target 5 away but not yet centred, this is the point 5 ahead on the line of view.
    return isLeft ? view.At(Distance(view.origin, target->Position())) : target->Position();
}

void CameraOperationState::AimPivotFromCamera() {
    const Ref<Transform>& place = Camera()->GetTransform();
    // Must come before TakePivot, which lets go of the target that FindAim reads. Without a target
    // the point lies one unit ahead.
    Vector3 ahead = FindAim().value_or(place->Position() + place->Forward()) - place->Position();
    TakePivot();
    // A camera right on its target has no direction to look in and keeps its own rotation.
    Parent()->Pivot()->SetPose(place->Position(),
                               ahead == Vector3() ? place->Rotation() : Quaternion::LookRotation(ahead));
    Parent()->FreeRotateLookAtDummyTarget()->SetLocalPosition({0, 0, Length(ahead)});
}

void CameraOperationState::BeginLookAround(const LookAroundSettings& settings) {
    AimPivotFromCamera();
    StartRotator(10, {settings.sideClamp, settings.upClamp, settings.downClamp}, false);
    Camera()->lookAt = Parent()->FreeRotateLookAtDummyTarget();
    Parent()->ForceUpdate100();
}

void CameraOperationState::LookAtPoint() {
    // Otherwise the camera would turn on by itself until it has caught up.
    Camera()->GetTransform()->LookAt(Parent()->FreeRotateLookAtDummyTarget()->Position());
}

void CameraOperationState::Turn(const TouchEventData* touch) {
    if (!Camera()) return;
    // The camera may have moved since the last turn, and the point has to swing around where it is
    // now.
    Parent()->Pivot()->SetPosition(Camera()->GetTransform()->Position());
    Parent()->rotator.Update(touch);
    LookAtPoint();
    if (touch && Parent()->rotator.IsOperating()) TellOperating();
}

void CameraOperationState::Turn(Vector2 stick, float degreesPerSecond) {
    if (!Camera()) return;
    // A full stick at 100 degrees per second, a frame of 0.02 s and a zoom scale of 0.5 turn by 1
    // degree.
    float degrees = Time::Delta() * degreesPerSecond * Parent()->GetFollowZoomScale();
    Parent()->rotator.Update(*Camera()->GetTransform(), stick * degrees);
    LookAtPoint();
    if (Parent()->rotator.IsOperating()) TellOperating();
}

void CameraOperationState::Zoom(float factor) {
    if (std::abs(factor - 1) <= 0.01f) return;
    Parent()->MultFollowZoomScale(factor);
    TellOperating();
}

void CameraOperationState::ZoomWithStick(float zoom) {
    if (!Camera()) return;
    // Does not go through Zoom, which would swallow such small steps: 0.4 in a frame of 0.02 s is
    // a factor of 1.008.
    Parent()->MultFollowZoomScale(1 + zoom * Time::Delta());
    TellOperating();
}

void CameraOperationState::StartRotator(float decelerationFactor, Vector3 sideUpDown, bool isInversed) {
    CameraLookAroundRotator& rotator = Parent()->rotator;
    // The states share this rotator, so whatever the last one set is replaced here.
    rotator.Stop();
    rotator.angleFactor = 1;
    rotator.SetRotationTarget(Parent()->Pivot());
    rotator.decelerationFactor = decelerationFactor;
    rotator.sideClamp = sideUpDown.x;
    rotator.upClamp = sideUpDown.y;
    rotator.downClamp = sideUpDown.z;
    rotator.Inversed = isInversed;
    Parent()->startRotation = Parent()->Pivot()->Rotation();
}

void CameraOperationState::ReleaseCamera(bool isReset) {
    // Not whichever is shown by now: that one stands elsewhere.
    Ref<VirtualCamera> camera = std::exchange(Parent()->held, std::nullopt).value_or(nullptr);
    // The exchange has emptied held, so a second release does nothing.
    if (!camera) return;
    if (isReset) return before.GiveBack();
    const Ref<Transform>& pivotPoint = Parent()->FreeRotateLookAtDummyTarget();
    Ref<Transform> carrier = camera->GetTransform()->Parent();
    // Without a carrier the camera can go on looking at the pivot's point. On one, a dummy riding
    // along takes over, so that the view moves with the carrier.
    if (!carrier || camera->lookAt != pivotPoint) return;
    Ref<Transform> dummy = Parent()->GetLookAtDummyTarget();
    Carry(carrier, dummy);
    dummy->SetPosition(pivotPoint->Position());
    camera->lookAt = dummy;
}

void CameraOperationState::TakeStick(bool withArrowKeys) {
    Ref<EventSystem> events = EventSystem::Current();
    if (!events || InputMonitor::Instance()->CurrentActiveTypeRaw() != InputMonitor::ActiveType::Default)
        return;
    events->LeaveStick();
    if (withArrowKeys) events->LeaveArrowKeys();
}

bool CameraOperationState::IsSelecting() {
    Ref<EventSystem> events = EventSystem::Current();
    const std::shared_ptr<Gamepad>& pad = Input::CurrentGamepad();
    return events && events->Selected() && pad && pad->Directions() != Vector2();
}

Vector3 CameraOperationState::HeldIn(const Bounds& bounds, Vector3 point) {
    // In a box from 0 to 1, (2, 0.5, -1) becomes (1, 0.5, 0); a point inside stays.
    for (int axis = 0; axis < 3; axis++)
        point[axis] = std::clamp(point[axis], bounds.Min()[axis], bounds.Max()[axis]);
    return point;
}

}  // namespace Zelk
