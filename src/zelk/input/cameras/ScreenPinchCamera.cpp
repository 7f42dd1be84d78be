#include "zelk/input/cameras/ScreenPinchCamera.h"

#include "engine/base/Time.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {

const Type<ScreenPinchCamera> ScreenPinchCamera::type{
    "Zelk::ScreenPinchCamera", Component::type, {{"target", &ScreenPinchCamera::target}}};

void ScreenPinchCamera::SetDefaultValue() {
    if (!target) target = Scenes::TryFindFirst<TouchPanel>();
    if (!target) target = ScreenTouchPanel::Instance();
}

void ScreenPinchCamera::OnStart() {
    SetDefaultValue();
    target->OnPinch().Subscribe(this, [this](const PinchEventData& pinch) { Pinch(pinch); });
    target->OnSingleDrag().Subscribe(this, [this](const TouchEventData& touch) { Drag(touch); });
    prevCameraPos = CameraPosition();
}

Vector2 ScreenPinchCamera::CameraPosition() const {
    return target->TargetCamera()->GetTransform()->Position().Xy();
}

void ScreenPinchCamera::TakeVelocity(Vector2 before) {
    if (Time::UnscaledDelta() > 0) velocity = (CameraPosition() - before) / Time::UnscaledDelta();
}

void ScreenPinchCamera::Drag(const TouchEventData& touch) {
    Vector2 before = CameraPosition();
    lastPinchCount = frameCount;
    lastPinchTime = Time::RealSinceStart();
    touch.MoveCamera2D(*target->TargetCamera());
    TakeVelocity(before);
}

void ScreenPinchCamera::Pinch(const PinchEventData& pinch) {
    Vector2 before = CameraPosition();
    pinch.ApplyCameraScale2D(*target->TargetCamera());
    TakeVelocity(before);
}

void ScreenPinchCamera::OnUpdate() {
    if (!target || !target->TargetCamera()) return;
    float dt = Time::UnscaledDelta();
    constexpr double restSeconds = 0.1;
    constexpr int restFrames = 2;
    if (target->FingerCount() == 0)
        Glide(dt);
    else if (Time::RealSinceStart() - lastPinchTime > restSeconds && frameCount - lastPinchCount > restFrames)
        velocity = {};
    if (dt > 0) SlowDown(dt);
    prevCameraPos = CameraPosition();
    frameCount++;
}

void ScreenPinchCamera::Glide(float dt) {
    // Where something else pushes the camera back, it does not push against that.
    Vector2 moved = CameraPosition() - prevCameraPos;
    constexpr float least = 0.001f;
    for (int axis = 0; axis < 2; axis++)
        if ((moved[axis] >= least && velocity[axis] < 0) || (moved[axis] <= -least && velocity[axis] > 0))
            velocity[axis] = 0;
    const Ref<Transform>& camera = target->TargetCamera()->GetTransform();
    camera->SetPosition(camera->Position() + Vector3{velocity.x * dt, velocity.y * dt, 0});
}

void ScreenPinchCamera::SlowDown(float dt) {
    // A spring that pulls the speed to 0 without swinging.
    constexpr float smoothTime = 0.25f, stiffness = 2 / smoothTime;
    float speed = Length(velocity);
    float pull = velocityVelocity + stiffness * speed, left = std::exp(-stiffness * dt);
    float slower = std::max((speed + pull * dt) * left, 0.f);
    velocityVelocity = slower > 0 ? (velocityVelocity - stiffness * pull * dt) * left : 0;
    velocity = Normalized(velocity) * slower;
}

}  // namespace Zelk
