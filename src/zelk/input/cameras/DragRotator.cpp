/*
 * Turns a transform by finger or stick and lets it spin on, ever slower, once the finger has gone.
 * With a touch, Update gets a turn from the derived class by TurnOf, keeps it in the history and
 * hands it to Turn; without one it feeds Turn from the fading velocity. Limit comes last in both
 * cases. A target has to be set before the first Update.
 */
#include "zelk/input/cameras/DragRotator.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/CameraState.h"
#include "engine/rendering/Camera.h"
#include "zelk/input/cameras/CameraOperationSettings.h"
#include "zelk/input/touch/TouchEventData.h"

namespace Zelk {

void DeltaHistory::Set(Vector3 delta) {
    std::shift_left(std::begin(history), std::end(history), 1);
    history[3] = delta;
}

Vector3 DeltaHistory::GetMax() const {
    return *std::ranges::max_element(history, {}, [](Vector3 delta) { return SquaredLength(delta); });
}

void DeltaHistory::Clear(Vector3 delta) { std::ranges::fill(history, delta); }

void DragRotator::Take(const Ref<Transform>& newTarget) {
    target = newTarget;
    // Kept relative to the carrier, so that the side limit turns along with it: 30 degrees on a
    // carrier at 10 gives 20, and once the carrier has turned to 50 the middle lies at 70.
    defaultRotateY = target->Rotation().ToEuler().y - CarrierYaw();
}

float DragRotator::CarrierYaw() const {
    return target->Parent() ? target->Parent()->Rotation().ToEuler().y : 0;
}

void DragRotator::Stop() {
    deltaHistory.Clear();
    inertia = 0;
}

void DragRotator::Limit() {
    Vector3 angles = target->Rotation().ToEuler();
    // The limits count from level, with up negative, so the angle has to be signed first: 350
    // means 10 up, not far beyond downClamp.
    angles.x = std::clamp(TurnBetween(0, angles.x), -upClamp, downClamp);
    if (sideClamp >= 0) {
        float middle = defaultRotateY + CarrierYaw();
        angles.y = middle + std::clamp(TurnBetween(middle, angles.y), -sideClamp, sideClamp);
    }
    target->SetRotation(Quaternion::Euler(angles));
}

void DragRotator::Update(const TouchEventData* touch) {
    if (touch) {
        deltaHistory.Set(TurnOf(*touch));
        Turn(deltaHistory.Get());
        inertia = 0;
    } else {
        // Just the first frame without a touch starts a spin, which is why prevDragging is written
        // last.
        if (prevDragging) Release();
        // With a factor of 0.5 a spin lasts about two seconds, whatever the time scale.
        inertia = std::max(inertia - Time::UnscaledDelta() * decelerationFactor, 0.f);
        if (IsMoving())
            Turn(velocity * inertia);
        else
            inertia = 0;
    }
    Limit();
    prevDragging = touch;
}

void DragRotator::Release() {
    // The last movement of a finger that lets go is often a small one.
    Vector3 fastest = deltaHistory.GetMax();
    constexpr float least = 1, most = 10;
    // A slower turn leaves the target at rest, as the last touch has set inertia to 0; the test
    // also keeps a zero length out of the division. Turns of 3, 14, 6 and 0.2 degrees give a
    // velocity of 10 in the direction of the 14.
    if (float speed = Length(fastest); speed > least) {
        velocity = fastest / speed * std::min(speed, most);
        inertia = 1;
    }
    deltaHistory.Clear();
}

void ObjectRotator::SetTarget(const Ref<Transform>& newTarget, float size) {
    Take(newTarget);
    targetSize = size;
}

Vector3 ObjectRotator::ToWorld(Vector2 screen, const Transform& camera) const {
    if (YAxisOnly) return {0, -screen.x, 0};
    // The axis lies across the movement, in the plane of the camera, and its length remains the
    // angle.
    return camera.Rotation() * Vector3{screen.y, -screen.x, 0};
}

Vector3 ObjectRotator::TurnOf(const TouchEventData& touch) const {
    using State = TouchEventData::CameraState;
    const Transform& camera = *touch.GetCamera()->GetTransform();
    auto depth = TouchEventData::Calcurator::CameraPlane(Distance(camera.Position(), target->Position()));
    auto now = touch.GetWorldPositionSmooth(depth, State::AtTheTime);
    auto before = touch.GetWorldPrevPositionSmooth(depth, State::Latest);
    if (!now || !before) return {};
    // The way is measured at the depth of the target: 0.5 on a size of 2 makes 22.5 degrees. The
    // screen velocity gives only the direction.
    float angle = Distance(*now, *before) / targetSize * 90;
    return ToWorld(Normalized(touch.GetScreenVelocity()) * angle * angleFactor, camera);
}

void ObjectRotator::Turn(Vector3 delta) {
    target->SetRotation(Quaternion::AngleAxis(Length(delta), delta) * target->Rotation());
}

void ObjectRotator::Drag(Vector2 screenVelocity, const Transform& camera) {
    deltaHistory.Set(ToWorld(screenVelocity, camera));
    Turn(deltaHistory.Get());
}

Vector3 CameraLookAroundRotator::TurnOf(const TouchEventData& touch) const {
    constexpr float anglesOfFinger = 4;
    Vector3 now = touch.GetWorldRay().direction;
    Vector3 before = touch.GetWorldPrevRay(TouchEventData::CameraState::Latest).direction;
    // Holds for the tiny angles of a single frame, where an arc cosine of the dot product would
    // lose precision.
    float angle = anglesOfFinger * Degrees(std::atan2(Length(Cross(before, now)), Dot(before, now)));
    Vector2 way = Normalized(touch.GetScreenVelocity()) * angle * angleFactor;
    Ref<CameraOperationSettings> settings = CameraOperationSettings::Instance();
    if (settings->InvertUpAndDown() != Inversed) way.y = -way.y;
    if (settings->InvertLeftAndRight() != Inversed) way.x = -way.x;
    return StepOf(-way, *touch.GetCamera()->GetTransform());
}

Vector3 CameraLookAroundRotator::StepOf(Vector2 way, const Transform& camera) const {
    // A camera that looks back at what turns it sees it tilt the other way.
    bool isOpposite = Dot(camera.Right(), target->Right()) < 0;
    return {isOpposite ? way.y : -way.y, way.x, 0};
}

void CameraLookAroundRotator::Turn(Vector3 delta) {
    Vector3 angles = target->Rotation().ToEuler();
    // Not over the top, where left is right.
    constexpr float steepest = 89;
    angles.x = std::clamp(TurnBetween(0, angles.x) + delta.x, -steepest, steepest);
    angles.y += delta.y;
    target->SetRotation(Quaternion::Euler(angles));
}

// The view goes the way of the stick, while a finger drags the world along and so turns the view
// against itself. A centred stick counts too: its zero becomes the newest entry and ends
// IsOperating.
void CameraLookAroundRotator::Update(const Transform& camera, Vector2 stick) {
    Ref<CameraOperationSettings> settings = CameraOperationSettings::Instance();
    if (settings->InvertLeftAndRight()) stick.x = -stick.x;
    if (settings->InvertUpAndDown()) stick.y = -stick.y;
    deltaHistory.Set(StepOf(stick, camera));
    Turn(deltaHistory.Get());
    Limit();
}

}  // namespace Zelk
