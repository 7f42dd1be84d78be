#include "zelk/input/cameras/MapCameraState.h"

#include <algorithm>

#include "engine/base/Time.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/rendering/Camera.h"
#include "zelk/app/display/ScreenResolutionManager.h"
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
    Wrap(panel->OnSingleDrag()).Subscribe(this, [this](const TouchEventData& touch) {
        Slide(touch.GetScreenDelta());
    });
    Wrap(panel->OnPinch()).Subscribe(this, [this](const PinchEventData& pinch) { Pinch(pinch); });

    const Ref<GamepadMapCameraAssist>& gamepad = Parent()->gamepadMapCameraAssist;
    auto isOn = [this](const auto&...) { return Enabled() && Parent()->enableGamepad; };
    Wrap(gamepad->OnTranslation(), isOn).Subscribe(this, [this](Vector2 stick) {
        // From one end of the view to the other in about two seconds.
        constexpr float perSecond = 0.7f;
        if (!IsSelecting()) Translate(stick * (Time::Delta() * perSecond * (DistanceToCenter() + 1)));
    });
    Wrap(gamepad->OnZoom(), isOn).Subscribe(this, [this](float zoom) { Zoom(zoom * Time::Delta()); });
    Wrap(gamepad->OnRotation(), isOn).Subscribe(this, [this](Vector2 stick) {
        constexpr float degreesPerSecond = 60;
        Rotate(stick * (Time::Delta() * degreesPerSecond));
    });
}

void MapCameraState::Begin() {
    Parent()->gamepadMapCameraAssist->SetEnable(true);
    const Ref<VirtualCamera>& camera = Camera();
    if (!camera) return;
    camera->lookAt = nullptr;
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

void MapCameraState::PlaceCamera(Vector3 position) {
    const Ref<Transform>& place = Camera()->GetTransform();
    place->SetPosition(position);
    place->LookAt(centerPos);
}

float MapCameraState::DistanceToCenter() {
    return Camera() ? Distance(UpdateLookAtCenterPos(), Camera()->GetTransform()->Position()) : 0;
}

void MapCameraState::Slide(Vector2 pixels) {
    float distance = DistanceToCenter();
    if (distance <= 0) return;
    float viewHeight = 2 * std::tan(Radians(CameraHolder::Main()->fieldOfView) / 2) * distance;
    Vector2 way = pixels * (viewHeight / float(ScreenResolutionManager::RawSize().height));
    // The flatter the view, the more ground lies between two lines of the picture.
    float steepness = (Camera()->GetTransform()->Position().y - centerPos.y) / distance;
    Translate({-way.x, -way.y / std::max(steepness, 0.3f)});
}

void MapCameraState::Translate(Vector2 way) {
    if (!Camera()) return;
    const Ref<Transform>& place = Camera()->GetTransform();
    auto flat = [](Vector3 axis) { return Normalized(Vector3{axis.x, 0, axis.z}); };
    // Also behind a hill the view does not lead over the edge.
    Vector3 ground = UpdateLookAtCenterPos();
    float distance = 0;
    if (Ray view = Parent()->GetWorldRay(); Plane{}.Raycast(view, distance)) ground = view.At(distance);
    Vector3 wanted = ground + flat(place->Right()) * way.x + flat(place->Forward()) * way.y;
    // From outside of them it comes back as the player likes, and not with a jump.
    Bounds room = bounds;
    room.Encapsulate(ground);
    Vector3 moved = HeldIn(room, wanted) - ground;
    place->SetPosition(place->Position() + moved);
    centerPos += moved;
    if (Length(moved) > 0.001f) TellOperating();
}

void MapCameraState::Zoom(float amount) {
    if (!Camera() || zoomUping) return;
    const Ref<Transform>& place = Camera()->GetTransform();
    Vector3 toCenter = UpdateLookAtCenterPos() - place->Position();
    float present = Length(toCenter);
    // Not below 0 before it is limited: a quick pinch would take the camera through the ground. A flight to
    // something small may have come nearer than the player can.
    float distance = std::clamp(present * std::max(amount + 1, 0.f), std::min(nearest, present), farthest);
    place->SetPosition(centerPos - Normalized(toCenter) * distance);
}

void MapCameraState::Rotate(Vector2 degrees) {
    if (!Camera()) return;
    UpdateLookAtCenterPos();
    if (std::abs(degrees.x) <= 0.01f && std::abs(degrees.y) <= 0.01f) return;
    centerPosResetCountdown = 3;
    if (std::abs(degrees.x) > std::abs(degrees.y))
        Turn(degrees.x);
    else
        Tilt(degrees.y);
    TellOperating();
}

void MapCameraState::Turn(float degrees) {
    Vector3 fromCenter = Camera()->GetTransform()->Position() - centerPos;
    PlaceCamera(centerPos + Quaternion::AngleAxis(degrees, Vector3::Up()) * fromCenter);
}

void MapCameraState::Tilt(float degrees) {
    Vector3 fromCenter = Camera()->GetTransform()->Position() - centerPos;
    float distance = Length(fromCenter);
    if (distance <= 0) return;
    // Whole steps, toward the ground for degrees above 0.
    float height = Degrees(std::asin(std::clamp(fromCenter.y / distance, -1.f, 1.f)));
    height = std::clamp(height - std::copysign(std::ceil(std::abs(degrees)), degrees), flattest, steepest);
    float heading = Camera()->GetTransform()->Rotation().ToEuler().y;
    PlaceCamera(centerPos - Quaternion::Euler({height, heading, 0}) * Vector3{0, 0, distance});
}

void MapCameraState::Pinch(const PinchEventData& pinch) {
    Vector2 way = pinch.centerData.GetScreenDelta(ScreenUnit::CM);
    float spread = std::abs(pinch.ScaleFactor() - 1) * 5;
    float twist = std::abs(pinch.RotationDelta()) * 0.1f;
    float move = std::abs(way.x) + std::abs(way.y);
    // What the fingers do most.
    if (twist > spread) Rotate({pinch.RotationDelta(), 0});
    if (spread > twist && spread > move) Zoom((pinch.ScaleFactor() - 1) * 3);
    if (move > twist && move > spread)
        Rotate(std::abs(way.y) > std::abs(way.x) ? Vector2{0, way.y * 8} : Vector2{way.x * 16, 0});
}

void MapCameraState::MapCameraZoomUp(const Bounds& box) {
    zoomUpBounds = box;
    zoomUping = true;
}

void MapCameraState::Update() {
    if (Parent()->enableGamepad) TakeStick();
    centerPosResetCountdown--;
    if (zoomUping && Camera()) ZoomUp();
}

void MapCameraState::ZoomUp() {
    UpdateLookAtCenterPos();
    MinMax seen = GetScreenRange(*CameraHolder::Main(), zoomUpBounds);
    float share = (seen.max.y - seen.min.y) / float(ScreenResolutionManager::RawSize().height);
    constexpr float least = 0.4f, most = 0.6f, closest = 1;
    float amount = share < least ? share - least : share > most ? share - most : 0;
    const Ref<Transform>& place = Camera()->GetTransform();
    Vector3 toCenter = centerPos - place->Position();
    float distance = Length(toCenter), next = std::max(distance * (amount + 1), closest);
    // A thing that cannot fill the view is as near as it gets.
    zoomUping = amount != 0 && std::abs(next - distance) > 1e-3f;
    if (amount != 0) place->SetPosition(centerPos - Normalized(toCenter) * next);
}

}  // namespace Zelk
