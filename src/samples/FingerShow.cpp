/*
 * Turns touches into movements of a camera above the plane at height 0. The subscriptions made in
 * OnStart lead to Drag, Pinch and Tap; the first two find the ground below the fingers and shift
 * the camera against their movement. OnUpdate measures the camera's speed while a finger is down,
 * and uses it up as a glide once none is. MoveCamera serves both, and Say shows what was
 * recognised.
 */
#include <algorithm>
#include <cmath>

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/base/Tween.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Text.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Zelk;
using Moment = TouchEventData::CameraState;

/// A sample: what fingers do on the screen. One pushes the table, and lets it glide on; two turn it and bring
/// it nearer; a tap calls the guard. A sign says what was recognised. Shows how the streams of the touch
/// panel move a camera, so that whatever was touched stays below the fingers.
class FingerShow final : public Component {
public:
    static const Type<FingerShow> type;

private:
    void OnStart() override;
    void OnUpdate() override;

    void Drag(const TouchEventData& touch);
    void Pinch(const PinchEventData& pinch);
    void Tap(const TouchEventData& touch);
    /// Within the table.
    void MoveCamera(Vector3 way);
    void Say(const std::string& text);

    // Saved.
    Ref<Camera> eye;
    Ref<Text> sign;
    Ref<Transform> guard;

    // This run only.
    Vector3 velocity;  // Of the camera, in metres per second.
    // Where the camera was at the end of the last OnUpdate, so that the difference is what the
    // gestures have moved since.
    Vector3 lastPosition;
    float spread = 1;  // Since the pinch has begun.
    float turn = 0;    // The same, in degrees.
    Tween walk;
};

const Type<FingerShow> FingerShow::type{
    "FingerShow",
    Component::type,
    {{"eye", &FingerShow::eye}, {"sign", &FingerShow::sign}, {"guard", &FingerShow::guard}}};

// The table.
static const Plane ground{Vector3::Up(), 0};
// Has to stay below `ground`: statics of one file are initialised from top to bottom.
static const auto onGround = TouchEventData::WroldPositionCalcurator::Plane(ground);

void FingerShow::OnStart() {
    lastPosition = eye->GetTransform()->Position();
    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    panel->OnMultiDown().Subscribe(this, [this](const TouchEventData&) { velocity = {}; });
    panel->OnSingleDrag().Subscribe(this, [this](const TouchEventData& touch) { Drag(touch); });
    // A finger that has moved slowly leaves the sign as it is. The glide needs no start here, as
    // OnUpdate begins it when no finger is left.
    panel->OnSingleUp().Subscribe(this, [this](const TouchEventData& touch) {
        constexpr float fast = 8;
        if (!touch.IsMoved())
            Tap(touch);
        else if (Length(velocity) > fast)
            Say(TextUtil::Localized("text/はじく"));
    });
    panel->OnPinchBegin().Subscribe(this, [this](const PinchEventData&) {
        spread = 1;
        turn = 0;
    });
    panel->OnPinchPressing().Subscribe(this, [this](const PinchEventData& pinch) { Pinch(pinch); });
}

void FingerShow::OnUpdate() {
    float seconds = Time::UnscaledDelta();
    // The speed below is divided by this time. After a skipped frame `lastPosition` is still the
    // old one, so no movement is lost.
    if (seconds <= 0) return;
    if (ScreenTouchPanel::Instance()->FingerCount() > 0) {
        // The last frames count: a finger that rests before it goes lets nothing glide.
        Vector3 position = eye->GetTransform()->Position();
        // A running average whose weight depends on the time passed: at 60 frames a second the
        // newest frame counts about a third, and after 0.1 seconds of rest some 8% of the speed is
        // left.
        velocity = Mix(velocity, (position - lastPosition) / seconds, 1 - std::exp(-25 * seconds));
    } else {
        // The same way at every frame rate.
        constexpr float friction = 3;
        // The speed fades as exp(-3t), and the way is its exact integral over the frame. A glide
        // that starts at 12 metres per second thus covers 4 metres in the end, unless the edge of
        // the table stops it.
        float left = std::exp(-friction * seconds);
        MoveCamera(velocity * ((1 - left) / friction));
        velocity *= left;
    }
    lastPosition = eye->GetTransform()->Position();
}

void FingerShow::MoveCamera(Vector3 way) {
    Vector3 position = eye->GetTransform()->Position() + way;
    constexpr float room = 60;
    position.x = std::clamp(position.x, -room, room);
    position.z = std::clamp(position.z, -room, room);
    eye->GetTransform()->SetPosition(position);
}

void FingerShow::Drag(const TouchEventData& touch) {
    auto before = touch.GetWorldPrevPosition(onGround, Moment::Latest),
         now = touch.GetWorldPosition(onGround);
    if (!before || !now) return;
    // The camera goes the opposite way: a finger that slides from x = 2 to x = 5 shifts it by -3,
    // which brings the touched point back below the finger.
    MoveCamera(*before - *now);
    Say(TextUtil::Localized("text/ドラッグ"));
}

void FingerShow::Pinch(const PinchEventData& pinch) {
    float before = 0, now = 0;
    Ray rayBefore = eye->ViewportToRay(pinch.prevPinchCenter.vpos);
    Ray rayNow = eye->ViewportToRay(pinch.pinchCenter.vpos);
    if (!ground.Raycast(rayBefore, before) || !ground.Raycast(rayNow, now)) return;
    Vector3 held = rayBefore.At(before);
    // First the held point is brought below the new centre of the fingers. `fromHeld` must be read
    // after this, since it needs the shifted camera.
    MoveCamera(held - rayNow.At(now));

    const Ref<Transform>& transform = eye->GetTransform();
    Vector3 fromHeld = transform->Position() - held;
    constexpr float nearest = 28, farthest = 110;
    float distance = Length(fromHeld);
    // The limits apply to the distance, not to the factor: from 40 a factor of 0.5 would lead to
    // 20, so the scale becomes 28 / 40 = 0.7.
    float scale = std::clamp(distance * pinch.ScaleFactor(), nearest, farthest) / distance;
    Quaternion round = Quaternion::AngleAxis(pinch.RotationDelta(), Vector3::Up());
    // Position and view turn together about the held point, and the distance changes along the
    // line to it, so the point keeps its place on the screen.
    transform->SetPose(held + round * (fromHeld * scale), round * transform->Rotation());

    // The inverse of the camera's factor: two steps of 0.8 give 1 / 0.64, shown as 156%.
    spread /= pinch.ScaleFactor();
    turn += pinch.RotationDelta();
    constexpr float aLittle = 8, someDegrees = 6;
    std::string text;
    auto add = [&text](std::string_view id, float number, std::string_view unit) {
        if (!text.empty()) text += "  ";
        text += TextUtil::Localized(id) + " " + std::to_string(int(std::lround(std::abs(number)))) +
                std::string(unit);
    };
    if (std::abs(spread - 1) * 100 > aLittle)
        add(spread > 1 ? "text/ひろげる" : "text/つまむ", spread * 100, "%");
    if (std::abs(turn) > someDegrees) add("text/まわす", turn, "°");
    if (!text.empty()) Say(text);
}

void FingerShow::Tap(const TouchEventData& touch) {
    Say(TextUtil::Localized("text/タップ"));
    auto place = touch.GetWorldPosition(onGround);
    if (!place) return;
    Ref<Transform> who = guard;
    // Aims at the guard's own height, so that he turns without tilting.
    who->LookAt({place->x, who->Position().y, place->z});
    // Ends a walk still under way, or two tweens would set the same position.
    walk.Kill();
    constexpr float perSecond = 14;
    float distance = Distance(who->Position(), *place);
    // One jump for each full 4 metres: 30 metres take 7 jumps and about 2.1 seconds, 2 metres take
    // one jump and the minimum of 0.3 seconds.
    int jumps = std::max(int(distance / 4), 1);
    walk = Tween::Jump(who, &Transform::Position, &Transform::SetPosition, *place, 1.2f, jumps,
                       std::max(distance / perSecond, 0.3f));
}

void FingerShow::Say(const std::string& text) {
    // Drag comes here again and again with the same words, which then leave the sign untouched.
    if (sign->GetText() != text) sign->SetText(text);
}
