#include "zelk/input/cameras/LookAroundMoveState.h"

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/CharacterController.h"
#include "zelk/input/cameras/CollisionChecker.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {

LookAroundMoveState& LookAroundMoveState::InitializeSettings() {
    vLookAroundMoveSettings = {};
    lookAroundMoveResetTransformSetting = false;
    floating = false;
    height = 1.7f;
    subject.reset();
    return *this;
}
LookAroundMoveState& LookAroundMoveState::SetClamp(float side, float up, float down) {
    vLookAroundMoveSettings = {side, up, down};
    return *this;
}
LookAroundMoveState& LookAroundMoveState::SetFloating(bool floats) {
    floating = floats;
    return *this;
}
LookAroundMoveState& LookAroundMoveState::SetSubject(const Bounds& newSubject) {
    subject = newSubject;
    return *this;
}
LookAroundMoveState& LookAroundMoveState::SetHeight(float newHeight) {
    height = newHeight;
    return *this;
}
LookAroundMoveState& LookAroundMoveState::SetResetTransform(bool resets) {
    lookAroundMoveResetTransformSetting = resets;
    return *this;
}
LookAroundMoveState& LookAroundMoveState::SetRestartPosition(const TransformState& position) {
    restartPosition = position;
    return *this;
}

void LookAroundMoveState::OnInitialize() {
    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });

    auto isFree = [this](const auto&...) { return Enabled() && cchecker && !cchecker->IsWarping(); };
    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    Wrap(panel->OnSingleUpdate(), isFree).Subscribe(this, [this](const TouchEventData* touch) {
        Turn(touch);
        KeepSubjectInView();
    });
    Wrap(panel->OnPinch(), isFree).Subscribe(this, [this](const PinchEventData& pinch) {
        Zoom(pinch.ScaleFactor());
    });
    const Ref<GamepadLookAroundMoveCameraAssist>& gamepad = Parent()->gamepadLookAroundMoveCameraAssist;
    Wrap(gamepad->OnRotation()).Subscribe(this, [this](Vector2 stick) { Rotate(stick); });
    Wrap(gamepad->OnZoom(), isFree).Subscribe(this, [this](float zoom) { ZoomWithStick(zoom); });
    Wrap(gamepad->OnJump()).Subscribe(this, [this] { Jump(); });
    Wrap(gamepad->OnTranslation()).Subscribe(this, [this](Vector2 stick) {
        TakeStick(true);
        Move(IsSelecting() ? Vector2() : stick);
    });
}

void LookAroundMoveState::Begin() {
    Parent()->gamepadLookAroundMoveCameraAssist->SetEnable(true);
    Parent()->gamepadLookAroundMoveCameraAssist->SetJumpEnable(!floating);
    velocity = {};
    jump = false;
    if (!RememberCamera()) return;
    BeginLookAround(vLookAroundMoveSettings);
    start = TransformState::MakeFromWorld(Camera()->GetTransform());
    cchecker = RequireComponent<CollisionChecker>(Camera());
    cchecker->Init(height, floating);
}

void LookAroundMoveState::End() {
    Parent()->gamepadLookAroundMoveCameraAssist->SetEnable(false);
    Parent()->gamepadLookAroundMoveCameraAssist->SetJumpEnable(true);
    Parent()->rotator.Stop();
    if (Ref<CollisionChecker> body = std::exchange(cchecker, nullptr)) {
        RemoveComponentImmediate<CharacterController>(body);
        DestroyNow(body);
    }
    ReleaseCamera(lookAroundMoveResetTransformSetting);
}

void LookAroundMoveState::Move(Vector2 value) {
    if (!cchecker || cchecker->IsWarping()) return;
    constexpr float speed = 3, gravity = 9.7f * 0.3f, jumpSpeed = 2, pace = 3;
    // With two sticks he is as fast as both want, but falls as everybody does.
    bool falls = std::exchange(fallFrame, Time::Frame()) != Time::Frame();
    Vector3 way = cchecker->GetTransform()->Rotation() * Vector3{value.x, 0, value.y} * speed;
    velocity = {way.x, floating ? way.y : velocity.y, way.z};
    if (!floating && falls) {
        velocity.y -= gravity * Time::Delta();
        if (std::exchange(jump, false))
            velocity.y = jumpSpeed;
        else if (cchecker->IsGrounded())
            velocity.y = std::max(velocity.y, 0.f);
    }

    Vector3 motion = velocity * (Time::Delta() * pace);
    if (!floating && !falls) motion.y = 0;
    const Ref<Transform>& place = cchecker->GetTransform();
    float before = place->Position().y;
    cchecker->Move(motion);
    // Below a roof he does not hang on until gravity wins.
    if (motion.y > 0 && !floating && place->Position().y - before < motion.y / 2) velocity.y = 0;

    constexpr float lowest = -100, highest = 10000;
    if (place->Position().y < lowest || place->Position().y > highest) Restart();
    Parent()->Pivot()->SetPosition(place->Position());
    KeepSubjectInView();
}

void LookAroundMoveState::KeepSubjectInView() {
    if (!subject || !cchecker) return;
    auto held = [](float angle, float middle, float most) {
        return middle + std::clamp(std::remainder(angle - middle, 360.f), -most, most);
    };
    // Neither from below nor from right above, and not from so near that he would be in it.
    float nearest = Length(subject->extents), farthest = 3 * nearest;
    const Ref<Transform>& place = cchecker->GetTransform();
    Vector3 way = subject->center - place->Position();
    Vector3 ahead = Quaternion::LookRotation(way).ToEuler();
    float steepest = vLookAroundMoveSettings.downClamp;
    ahead.x = held(ahead.x, steepest / 2, steepest / 2);
    float distance = std::clamp(Length(way), nearest, farthest);
    place->SetPosition(subject->center - Quaternion::Euler(ahead) * Vector3::Forward() * distance);

    float most = Camera()->lens.fieldOfView / 4;
    const Ref<Transform>& pivot = Parent()->Pivot();
    Vector3 look = pivot->Rotation().ToEuler();
    pivot->SetPose(place->Position(),
                   Quaternion::Euler({held(look.x, ahead.x, most), held(look.y, ahead.y, most), 0}));
}

void LookAroundMoveState::Restart() {
    const Ref<Transform>& place = cchecker->GetTransform();
    restartPosition.value_or(start).ToWorld(place);
    Parent()->Pivot()->SetRotation(place->Rotation());
    velocity = {};
}

void LookAroundMoveState::Rotate(Vector2 value) {
    constexpr float degreesPerSecond = 200;
    if (!cchecker || cchecker->IsWarping()) return;
    Turn(value, degreesPerSecond);
    KeepSubjectInView();
}

void LookAroundMoveState::Jump() {
    if (cchecker && !cchecker->IsWarping() && !floating && (cchecker->IsGrounded() || IsGround()))
        jump = true;
}

Vector3 LookAroundMoveState::GetFootPoint() const { return cchecker ? cchecker->FootPoint() : Vector3(); }
Quaternion LookAroundMoveState::GetRotation() const {
    return cchecker ? cchecker->GetTransform()->Rotation() : Quaternion();
}
bool LookAroundMoveState::IsGround() const { return cchecker && cchecker->IsGround(); }

void LookAroundMoveState::Land() {
    if (!cchecker) return;
    cchecker->Land();
    Parent()->Pivot()->SetPosition(cchecker->GetTransform()->Position());
}

}  // namespace Zelk
