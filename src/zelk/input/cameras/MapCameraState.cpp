#include "zelk/input/cameras/MapCameraState.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/lookups/CachedLayerMask.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/cameras/KinomaFollowZoom2.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/scene_objects/BoundsExt.h"
#include "zelk/scene_objects/GameObjectExt.h"

namespace Zelk {
namespace {

// Above the ground, seen from the centre.
constexpr float flattest = 35, steepest = 85;

/// Toward the horizon there is ever more ground between two lines of the picture: a finger there moves it as
/// if it lay lower.
Vector3 Down(Vector3 direction) {
    constexpr float flattest = -0.15f;
    direction = Normalized(direction);
    direction.y = std::min(direction.y, flattest);
    return Normalized(direction);
}

/// Where the ray comes to the table.
Vector3 PointOnTable(Ray ray) {
    constexpr float lowest = 1;
    Vector3 down = Down(ray.direction);
    return ray.origin + down * (std::max(ray.origin.y, lowest) / -down.y);
}

/// How many corners of something a roof or a hill hides from that eye, or walls around it.
int CountHidden(const Bounds& box, Vector3 eye) {
    static const CachedLayerMask solid{"Default", "Parts"};
    auto isBetween = [](Vector3 from, Vector3 to) {
        return Physics::RaycastAny({from, to - from}, {.layers = solid.Mask(), .length = Distance(from, to)});
    };
    return int(std::ranges::count_if(
        CalcBoundsPositions({box.center, 0.9f * box.extents}),
        [&](Vector3 corner) { return isBetween(eye, corner) || isBetween(corner, eye); }));
}

float AngleOf(Vector2 way) { return Degrees(std::atan2(way.y, way.x)); }

}  // namespace

MapCameraState& MapCameraState::InitializeSettings() {
    minFov = maxFov = -1;
    nearest = 1;
    farthest = 400;
    bounds = {{}, Vector3::One() * 500000};
    zoomUping = false;
    return *this;
}
MapCameraState& MapCameraState::SetMinFov(float degrees) {
    minFov = degrees;
    return *this;
}
MapCameraState& MapCameraState::SetMaxFov(float degrees) {
    maxFov = degrees;
    return *this;
}
MapCameraState& MapCameraState::SetDistances(float newNearest, float newFarthest) {
    nearest = newNearest;
    farthest = newFarthest;
    return *this;
}
MapCameraState& MapCameraState::SetBounds(const Bounds& newBounds) {
    bounds = newBounds;
    return *this;
}

void MapCameraState::OnInitialize() {
    OnEnable().Subscribe(this, [this] { Begin(); });
    OnDisable().Subscribe(this, [this] { End(); });
    OnUpdate().Subscribe(this, [this] { Update(); });

    const Ref<TouchPanel>& panel = ScreenTouchPanel::Instance();
    Wrap(panel->OnSingleDrag()).Subscribe(this, [this](const TouchEventData& touch) { Drag(touch); });
    Wrap(panel->OnPinch()).Subscribe(this, [this](const PinchEventData& pinch) { Pinch(pinch); });

    const Ref<GamepadMapCameraAssist>& gamepad = Parent()->gamepadMapCameraAssist;
    auto isOn = [this](const auto&...) { return Enabled() && Parent()->enableGamepad; };
    Wrap(gamepad->OnTranslation(), isOn).Subscribe(this, [this](Vector2 stick) {
        // From one end of the view to the other in about two seconds.
        constexpr float perSecond = 0.7f;
        if (!Camera() || IsSelecting()) return;
        const Transform& place = *Camera()->GetTransform();
        auto flat = [](Vector3 axis) { return Normalized(Vector3{axis.x, 0, axis.z}); };
        // From where he has put it, and not faster as it rises over a house.
        Vector3 chosen = Eye().Chosen();
        float reach = Distance(PointOnTable({chosen, place.Forward()}), chosen) + 1;
        Vector3 way = (flat(place.Right()) * stick.x + flat(place.Forward()) * stick.y) *
                      (Time::Delta() * perSecond * reach);
        HoldMiddle();
        centerPos += way;
        if (Go([way](Vector3 from) { return from + way; }) > 0.01f) TellOperating();
    });
    Wrap(gamepad->OnZoom(), isOn).Subscribe(this, [this](float zoom) {
        if (!Camera()) return;
        HoldMiddle();
        Zoom(1 + zoom * Time::Delta(), UpdateLookAtCenterPos());
    });
    Wrap(gamepad->OnRotation(), isOn).Subscribe(this, [this](Vector2 stick) {
        constexpr float degreesPerSecond = 60;
        Rotate(stick * (Time::Delta() * degreesPerSecond));
    });
}

void MapCameraState::Begin() {
    Parent()->gamepadMapCameraAssist->SetEnable(true);
    if (!RememberCamera()) return;
    const Ref<VirtualCamera>& camera = Camera();
    camera->lookAt = nullptr;
    eye.LookAgain();
    auto zoom = RequireComponent<KinomaFollowZoom2>(camera);
    if (maxFov > 0) zoom->MaxFOV = maxFov;
    if (minFov > 0) zoom->MinFOV = minFov;
    zoom->Scale = 1;
    zoom->EnableSize = false;
    zoom->ResetZoom();
    Parent()->ForceUpdate100();
}

void MapCameraState::End() {
    Parent()->gamepadMapCameraAssist->SetEnable(false);
    ReleaseCamera(false);
    if (!Camera()) return;
    auto zoom = RequireComponent<KinomaFollowZoom2>(Camera());
    zoom->MinFOV = 0.5f;
    zoom->MaxFOV = 100;
}

Vector3 MapCameraState::UpdateLookAtCenterPos() {
    if (centerPosResetCountdown > 0) return centerPos;
    Ray view = Parent()->GetWorldRay();
    float distance = 0;
    if (std::optional<Vector3> seen = Parent()->FindPointInView())
        centerPos = *seen;
    else if (Plane{}.Raycast(view, distance))
        centerPos = view.At(distance);
    return centerPos;
}

void MapCameraState::KeepInView(Vector3 point) {
    centerPos = point;
    centerPosResetCountdown = 3;
}

OutsideEye& MapCameraState::Eye() {
    constexpr float tolerance = 1e-3f;
    if (Distance(Camera()->GetTransform()->Position(), eye.Place()) > tolerance) PutEye();
    return eye;
}

void MapCameraState::PutEye() {
    Ray view = Parent()->GetWorldRay();
    eye.Put(view.origin, Down(view.direction));
}

void MapCameraState::HoldMiddle() { Eye().Hold(Down(UpdateLookAtCenterPos() - eye.Place())); }

float MapCameraState::Go(const Function<Vector3(Vector3)>& moved, Quaternion turn, Vector3 toward) {
    const Ref<Transform>& camera = Camera()->GetTransform();
    Quaternion rotation = turn * camera->Rotation();
    auto middle = [](Vector3 from, Quaternion look) {
        return PointOnTable({from, look * Vector3::Forward()});
    };
    // From outside of them it comes back as the player likes, and not with a jump.
    Bounds room = bounds;
    room.Encapsulate(middle(eye.Place(), camera->Rotation()));
    Vector3 place = moved(eye.Place()), next = middle(place, rotation), back = HeldIn(room, next) - next;
    centerPos += back;
    float way = Distance(place + back, eye.Place());
    eye.Go([&](Vector3 from) { return moved(from) + back; }, toward);
    camera->SetPose(eye.Place(), rotation);
    return way;
}

void MapCameraState::Drag(const TouchEventData& touch) {
    if (!Camera()) return;
    static const CachedLayerMask layers{"Default"};
    Ray before = touch.GetWorldPrevRay(TouchEventData::CameraState::Latest);
    // The ground, also where he touches a roof or a tree.
    std::optional<CastHit> ground = Physics::Raycast(before, {.layers = layers.Mask(), .length = 10000});
    if (Follow(touch, ground ? ground->point.y : 0) > 0.01f) TellOperating();
}

float MapCameraState::Follow(const TouchEventData& touch, float height) {
    constexpr float lowest = 1;
    Vector3 before = Down(touch.GetWorldPrevRay(TouchEventData::CameraState::Latest).direction),
            now = Down(touch.GetWorldRay().direction);
    Eye().Hold(before);
    height = std::min(height, eye.Place().y - lowest);
    // From lower down, it takes less for the same way in the picture.
    auto moved = [&, perMetre = now / now.y - before / before.y](Vector3 from) {
        return from + perMetre * (from.y - height);
    };
    centerPos += moved(eye.Place()) - eye.Place();
    return Go(moved, {}, now);
}

void MapCameraState::Zoom(float factor, Vector3 about) {
    if (!Camera() || zoomUping) return;
    auto before = [&](Vector3 from) { return Dot(about - from, eye.Toward()); };
    float present = before(Eye().Chosen());
    // Who has slid onto a hill goes on from where he sees it. What he has chosen lies in there.
    if (present < std::min(nearest, before(eye.Place()))) {
        eye.Put(eye.Place(), eye.Toward());
        present = before(eye.Place());
    }
    if (present <= 0) return;
    // A flight to something small may have come nearer than the player can.
    // From right before a thing, it would take long to get away from it.
    float next = present + (factor - 1) * std::max(present, nearest);
    next = std::clamp(next, std::min(nearest, present), std::max(farthest, present));
    Go([&](Vector3 from) { return from + eye.Toward() * (before(from) * (1 - next / present)); });
}

void MapCameraState::Rotate(Vector2 degrees) {
    if (!Camera()) return;
    UpdateLookAtCenterPos();
    if (std::abs(degrees.x) <= 0.01f && std::abs(degrees.y) <= 0.01f) return;
    centerPosResetCountdown = 3;
    HoldMiddle();
    if (std::abs(degrees.x) > std::abs(degrees.y))
        Turn(degrees.x, centerPos);
    else
        Tilt(degrees.y);
    TellOperating();
}

void MapCameraState::Turn(float degrees, Vector3 about) {
    Quaternion turn = Quaternion::AngleAxis(degrees, Vector3::Up());
    auto turned = [&](Vector3 point) { return about + turn * (point - about); };
    centerPos = turned(centerPos);
    Go(turned, turn, turn * eye.Toward());
}

void MapCameraState::Tilt(float degrees) {
    Quaternion before = Camera()->GetTransform()->Rotation();
    Vector3 angles = before.ToEuler();
    // Toward the ground for degrees above 0.
    Quaternion rotation =
        Quaternion::Euler({std::clamp(angles.x - degrees, flattest, steepest), angles.y, 0});
    Quaternion turn = rotation * before.Inverse();
    Go([&](Vector3 point) { return centerPos + turn * (point - centerPos); }, turn,
       Down(turn * eye.Toward()));
}

void MapCameraState::Pinch(const PinchEventData& pinch) {
    if (!Camera()) return;
    // As the fingers are now, so that nothing is lost of a quick pinch.
    const TouchEventData &a = *pinch.fingerData[0], &b = *pinch.fingerData[1], &center = pinch.centerData;
    Vector2 before = a.GetScreenPrevPosition() - b.GetScreenPrevPosition(),
            now = a.GetScreenPosition() - b.GetScreenPosition(), way = center.GetScreenDelta(ScreenUnit::CM);
    float least = ScreenUnitExt::Convert(0.5f, ScreenUnit::CM, ScreenUnit::Pixel);
    float factor = std::max(Length(before), least) / std::max(Length(now), least);
    float turn = TurnBetween(AngleOf(before), AngleOf(now));

    // What they do most.
    float spread = std::abs(factor - 1) * 5, twist = std::abs(turn) * 0.1f,
          move = std::abs(way.x) + std::abs(way.y);
    if (move > twist && move > spread)
        return Rotate(std::abs(way.y) > std::abs(way.x) ? Vector2{0, way.y * 8} : Vector2{way.x * 16, 0});
    Ray ray = center.GetWorldPrevRay(TouchEventData::CameraState::Latest);
    Vector3 between = Parent()->FindPointIn(ray).value_or(PointOnTable(ray));
    // He comes back the way that he has gone, whatever has got in between.
    constexpr float same = 2e-3f;
    Vector3 toLast = zoomedAbout - Eye().Chosen();
    if (Distance(Normalized(toLast), ray.direction) < same && Dot(zoomedAbout - between, ray.direction) > 0)
        between = zoomedAbout;
    zoomedAbout = between;
    Follow(center, between.y);
    if (twist > spread) {
        UpdateLookAtCenterPos();
        centerPosResetCountdown = 3;
        Turn(turn, between);
        TellOperating();
    } else {
        Zoom(factor, between);
    }
}

void MapCameraState::MapCameraZoomUp(const Bounds& box) {
    zoomUpBounds = box;
    zoomUping = true;
    if (!Camera()) return;
    zoomUpTurn = FindFreeView(box);
    // What the player holds stays at the edge of the board while the view goes on.
    const Transform& place = *Camera()->GetTransform();
    bool isHeld = centerPosResetCountdown > 0;
    Vector3 toward = isHeld ? Normalized(centerPos - place.Position()) : place.Forward();
    zoomUpAhead = place.Rotation().Inverse() * toward;
}

Vector2 MapCameraState::FindFreeView(const Bounds& box) {
    // A little farther away than it will be.
    float distance = 3 * Length(box.extents) / std::tan(Radians(CameraHolder::Main()->fieldOfView / 2));
    Vector3 present = Camera()->GetTransform()->Rotation().ToEuler();
    float least = std::clamp(present.x, flattest, steepest);
    Vector2 best;
    float effort = std::numeric_limits<float>::infinity();
    for (float down : {0.f, 15.f, 30.f})
        for (float side = 0; side <= 180; side += 30)
            for (float yaw : {side, -side}) {
                Vector2 view{std::min(least + down, steepest), present.y + yaw};
                Vector3 eye =
                    box.center - Quaternion::Euler({view.x, view.y, 0}) * Vector3::Forward() * distance;
                float found = side + 2 * down + 40 * float(CountHidden(box, eye));
                if (found >= effort) continue;
                effort = found;
                best = view;
            }
    return best;
}

void MapCameraState::Update() {
    if (Parent()->enableGamepad) TakeStick();
    centerPosResetCountdown--;
    if (!Camera()) return;
    if (zoomUping) {
        ZoomUp();
        return PutEye();
    }
    Eye().Update(Time::UnscaledDelta());
    Camera()->GetTransform()->SetPosition(eye.Place());
}

void MapCameraState::ZoomUp() {
    const Ref<Transform>& place = Camera()->GetTransform();
    constexpr float least = 0.4f, most = 0.6f, closest = 1, turnPerSecond = 6;
    // About its foot, and not about what stands before it.
    Ray view = Parent()->GetWorldRay(), toward{view.origin, place->Rotation() * zoomUpAhead};
    Vector3 foot = zoomUpBounds.center - Vector3{0, zoomUpBounds.extents.y, 0};
    float distance = std::max(Dot(foot - view.origin, toward.direction), closest);
    Vector3 about = toward.At(distance);

    // As large as it will be there.
    Bounds inMiddle{zoomUpBounds.center + view.At(distance) - about, zoomUpBounds.extents};
    MinMax seen = GetScreenRange(*CameraHolder::Main(), inMiddle);
    // What is very wide shall fit into the picture.
    Vector2 shares = (seen.max - seen.min) / ScreenResolutionManager::RawSize().ToVector();
    float share = std::max(shares.y, most * shares.x);
    float amount = share < least ? share - least : share > most ? share - most : 0;
    float next = std::max(distance * (amount + 1), closest);

    Vector3 angles = place->Rotation().ToEuler();
    Vector2 turn{TurnBetween(angles.x, zoomUpTurn.x), TurnBetween(angles.y, zoomUpTurn.y)};
    float part = 1 - std::exp(-turnPerSecond * Time::UnscaledDelta());
    Quaternion rotation = Quaternion::Euler({angles.x + turn.x * part, angles.y + turn.y * part, 0});
    zoomUpAhead = Normalized(Mix(zoomUpAhead, Vector3::Forward(), part));
    place->SetPose(about - rotation * zoomUpAhead * next, rotation);
    // A thing that cannot fill the view is as near as it gets.
    constexpr float same = 2e-3f;
    zoomUping = Length(turn) > 0.5f || Distance(zoomUpAhead, Vector3::Forward()) > same ||
                (amount != 0 && std::abs(next - distance) > 1e-3f);
}

}  // namespace Zelk
