/*
 * Keeps the recent history of one touch in a ring of samples, each with position, time, camera
 * state and frame. ClearInternalData starts a touch, BeginDrag rebases it and UpdateInternalData
 * appends to it. The screen getters convert stored viewport points through ownCamera. The world
 * getters make a ray from a point and a camera state, and Calc meets it with a plane or a
 * collider; their result is empty when there is no such place.
 */
#include "zelk/input/touch/TouchEventData.h"

#include "engine/base/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/SceneObject.h"
#include "zelk/input/cameras/CameraHolder.h"
#include "zelk/input/touch/TouchPanel.h"

namespace Zelk {

using WorldPoint = TouchEventData::WorldPoint;
using Calcurator = TouchEventData::WroldPositionCalcurator;

// The factories share four floats, which Calc reads according to kind: Plane keeps its distance in
// w, CameraPlane its own in x.
Calcurator Calcurator::CameraPlane(float distance) { return {Kind::CameraPlane, {distance, 0, 0, 0}}; }
Calcurator Calcurator::CameraAtPlane(Vector3 target) {
    return {Kind::CameraAtPlane, {target.x, target.y, target.z, 0}};
}
Calcurator Calcurator::Plane(const Engine::Plane& plane) {
    return {Kind::Plane, {plane.normal.x, plane.normal.y, plane.normal.z, plane.distance}};
}
Calcurator Calcurator::Collider(unsigned mask) { return {Kind::Collider, {}, mask}; }

TouchEventData::TouchEventData(TouchPanel& parent) : parent(&parent) {}

const Ref<Camera>& TouchEventData::GetCamera() const { return ownCamera ? ownCamera : CameraHolder::Main(); }

// Samples.

const TouchEventData::InternalData& TouchEventData::GetInternalData(int n) const {
    // Counts n samples back from the newest. With a buffer of 4, current 1 and n = 3 this is (1 -
    // 3 + 4) % 4 = 2; adding the size keeps the index from going negative.
    return samples[(current - n % BufferSize + BufferSize) % BufferSize];
}

void TouchEventData::ClearInternalData(ViewportPoint point, const Ref<Camera>& newCamera) {
    current = 0;
    // Has to be set before GetCamera below, which prefers it to the main camera.
    ownCamera = newCamera;
    downPosition = point;
    InternalData& first = samples[0];
    if (const Ref<Camera>& camera = GetCamera()) {
        downCameraState.CopyFrom(*camera);
        first.cameraState = downCameraState;
    }
    first.pos = point;
    first.time = Time::UnscaledNow();
    first.frameCount = Time::Frame();
    // With every slot the same, looking back beyond the start of the touch finds no movement, and
    // nothing is left of an earlier touch.
    for (InternalData& sample : samples) sample = first;
    dragPosition = downPosition;
    dragCameraState = downCameraState;
}

void TouchEventData::BeginDrag(ViewportPoint start) {
    // Has to come before the samples are overwritten, as it measures from the start to the newest
    // position.
    distanceCMSum +=
        Distance(ToScreen(start.vpos, ScreenUnit::CM), ToScreen(GetInternalData().pos.vpos, ScreenUnit::CM));
    // Only positions are replaced; times and camera states stay. The way covered before the drag
    // thus does not show up as a sudden delta or speed.
    for (InternalData& sample : samples) sample.pos = start;
    dragPosition = start;
    dragCameraState = GetInternalData().cameraState;
}

void TouchEventData::UpdateInternalData(ViewportPoint point) {
    int next = (current + 1) % BufferSize;
    InternalData& sample = samples[next];
    // Copying the previous sample first keeps its camera state when there is no camera to read one
    // from.
    sample = samples[current];
    current = next;
    sample.pos = point;
    if (const Ref<Camera>& camera = GetCamera()) sample.cameraState.CopyFrom(*camera);
    sample.time = Time::UnscaledNow();
    sample.frameCount = Time::Frame();
}

void TouchEventData::UpdateInternalDataIfNotUpdate() {
    // A finger that rests gets a sample at the same place, so its delta falls to 0 instead of
    // repeating the last movement. The frame test prevents a second sample in one frame.
    if (GetInternalData().frameCount != Time::Frame()) UpdateInternalData(GetInternalData().pos);
}

float TouchEventData::CalcInvDeltaTime(int n) const {
    double time = GetInternalData(n).time, before = GetInternalData(n + 1).time;
    // Samples 0.02 seconds apart give 50. Equal times, as after ClearInternalData, give 0, so that
    // a speed becomes 0 rather than infinite.
    return time == before || time == 0 || before == 0 ? 0 : 1 / std::abs(float(time - before));
}

// Places.

ViewportPoint TouchEventData::GetFingerOffset() const {
    // Zero unless this is a finger and its panel wants an offset.
    if (!finger || !parent || !parent->HasFingerOffset()) return {};
    return ViewportPoint::FromScreen(ownCamera, ScreenUnit::CM, {0, 0.4f});
}

Vector2 TouchEventData::SmoothPositionAt(int n) const {
    // The mean of three neighbouring samples. SmoothPositionAt(0) and SmoothPositionAt(1) share
    // two of them, which damps jitter but lets the result lag behind a fast finger.
    return (PositionAt(n) + PositionAt(n + 1) + PositionAt(n + 2)) / 3;
}

Vector2 TouchEventData::GetViewportDelta(int n) const {
    return GetInternalData(n).pos.vpos - GetInternalData(n + 1).pos.vpos;
}

Vector2 TouchEventData::ToScreen(Vector2 viewport, ScreenUnit unit) const {
    // Uses ownCamera alone, without the fallback of GetCamera: when it is null, every unit but
    // Viewport gives (0, 0).
    return ViewportPoint{viewport}.ToScreen(ownCamera, unit);
}
Vector2 TouchEventData::GetScreenDownPosition(ScreenUnit unit) const {
    return ToScreen(ViewportDownPosition(), unit);
}
Vector2 TouchEventData::GetScreenPosition(ScreenUnit unit) const {
    return ToScreen(ViewportPosition(), unit);
}
Vector2 TouchEventData::GetScreenPrevPosition(ScreenUnit unit) const {
    return ToScreen(ViewportPrevPosition(), unit);
}
Vector2 TouchEventData::GetScreenPrev2Position(ScreenUnit unit) const {
    return ToScreen(ViewportPrev2Position(), unit);
}
Vector2 TouchEventData::GetScreenPositionSmooth(ScreenUnit unit) const {
    return ToScreen(ViewportPositionSmooth(), unit);
}
Vector2 TouchEventData::GetScreenPrevPositionSmooth(ScreenUnit unit) const {
    return ToScreen(ViewportPrevPositionSmooth(), unit);
}
Vector2 TouchEventData::GetScreenDelta(ScreenUnit unit) const { return ToScreen(GetViewportDelta(), unit); }
Vector2 TouchEventData::GetScreenVelocity(ScreenUnit unit) const {
    return ToScreen(ViewportVelocity(), unit);
}
Vector2 TouchEventData::GetScreenPrevVelocity(ScreenUnit unit) const {
    return ToScreen(ViewportPrevVelocity(), unit);
}

float TouchEventData::GetDistanceDelta(ScreenUnit unit) const {
    return Distance(GetScreenPosition(unit), GetScreenPrevPosition(unit));
}
float TouchEventData::GetDistancePrevDelta(ScreenUnit unit) const {
    return Distance(GetScreenPrevPosition(unit), GetScreenPrev2Position(unit));
}
float TouchEventData::GetDistanceToDown(ScreenUnit unit) const {
    return Distance(GetScreenPosition(unit), GetScreenDownPosition(unit));
}

// The world.

const CameraStateData& TouchEventData::Choose(const CameraStateData& then, CameraState state) const {
    // Either the camera as it was with that sample, or as it is in the newest one. With the
    // latter, old and new points are seen from the same view, so a movement of the camera does not
    // count as one of the finger.
    return state == CameraState::AtTheTime ? then : GetInternalData().cameraState;
}

WorldPoint TouchEventData::Calc(const Ray& ray, const Calcurator& depth) const {
    using Kind = Calcurator::Kind;
    Vector3 param = depth.param.Xyz();
    if (depth.kind == Kind::Collider) {
        // Takes the hit on the layers of colliderMask; a ray that meets nothing gives an empty
        // result, not a far point.
        std::optional<CastHit> hit = Physics::Raycast(ray, {.layers = depth.colliderMask});
        return hit ? WorldPoint(hit->point) : std::nullopt;
    }
    // What remains when no other kind applies: the plane z = 0, facing toward negative z. The 2D
    // camera methods rely on it by passing {}.
    Engine::Plane plane{{0, 0, -1}, 0};
    if (depth.kind == Kind::Plane) plane = {param, depth.param.w};
    if (depth.kind == Kind::CameraPlane || depth.kind == Kind::CameraAtPlane) {
        if (!GetCamera()) return std::nullopt;
        // The direction is that of the camera now, even when the ray comes from an older camera
        // state.
        Vector3 forward = GetCamera()->GetTransform()->Forward();
        plane = Engine::Plane::Through(depth.kind == Kind::CameraPlane ? forward * param.x : param, -forward);
    }
    float distance = 0;
    return plane.Raycast(ray, distance) ? WorldPoint(ray.At(distance)) : std::nullopt;
}

WorldPoint TouchEventData::ViewportToWorldPoint(const Calcurator& depth, ViewportPoint point,
                                                const CameraStateData& camera, CameraState state) const {
    return Calc(Choose(camera, state).ViewportPointToRay(point), depth);
}

WorldPoint TouchEventData::WorldPositionAt(int n, const Calcurator& depth, CameraState state) const {
    const InternalData& sample = GetInternalData(n);
    return ViewportToWorldPoint(depth, sample.pos, sample.cameraState, state);
}

WorldPoint TouchEventData::SmoothWorldPositionAt(int n, const Calcurator& depth, CameraState state) const {
    Vector3 sum;
    for (int i = n; i < n + 3; i++) {
        WorldPoint point = WorldPositionAt(i, depth, state);
        // One missing point empties the whole result, since a mean of fewer would jump.
        if (!point) return std::nullopt;
        sum += *point;
    }
    return sum / 3;
}

WorldPoint TouchEventData::GetWorldPosition(const Calcurator& depth) const {
    // For sample 0 both camera states are the same one, so there is no choice to offer.
    return WorldPositionAt(0, depth, CameraState::AtTheTime);
}
WorldPoint TouchEventData::GetWorldPrevPosition(const Calcurator& depth, CameraState state) const {
    return WorldPositionAt(1, depth, state);
}
WorldPoint TouchEventData::GetWorldDownPosition(const Calcurator& depth, CameraState state) const {
    // The place of the press has its own field and camera state, because the ring overwrites old
    // samples.
    return Calc(GetWorldDownRay(state), depth);
}
WorldPoint TouchEventData::GetWorldDelta(const Calcurator& depth, CameraState state) const {
    // The newest point is the same for either state; the state only decides through which camera
    // the previous one is seen.
    WorldPoint now = GetWorldPosition(depth), before = GetWorldPrevPosition(depth, state);
    return now && before ? WorldPoint(*now - *before) : std::nullopt;
}
WorldPoint TouchEventData::GetWorldVelocity(const Calcurator& depth, CameraState state) const {
    WorldPoint delta = GetWorldDelta(depth, state);
    // A delta of 0.1 within 0.02 seconds gives 0.1 * 50 = 5 per second. It stays empty if either
    // point is missing.
    return delta ? WorldPoint(*delta * CalcInvDeltaTime(0)) : std::nullopt;
}
WorldPoint TouchEventData::GetWorldPositionSmooth(const Calcurator& depth, CameraState state) const {
    return SmoothWorldPositionAt(0, depth, state);
}
WorldPoint TouchEventData::GetWorldPrevPositionSmooth(const Calcurator& depth, CameraState state) const {
    return SmoothWorldPositionAt(1, depth, state);
}

Ray TouchEventData::GetWorldRay() const {
    return GetInternalData().cameraState.ViewportPointToRay({ViewportPosition()});
}
Ray TouchEventData::GetWorldPrevRay(CameraState state) const {
    return Choose(GetInternalData(1).cameraState, state).ViewportPointToRay({ViewportPrevPosition()});
}
Ray TouchEventData::GetWorldPrev2Ray(CameraState state) const {
    return Choose(GetInternalData(2).cameraState, state).ViewportPointToRay({ViewportPrev2Position()});
}
Ray TouchEventData::GetWorldDownRay(CameraState state) const {
    return Choose(downCameraState, state).ViewportPointToRay({ViewportDownPosition()});
}
Ray TouchEventData::GetCameraWorldRay() const {
    ViewportPoint point{ViewportPosition()};
    const Ref<Camera>& camera = GetCamera();
    // Unlike GetWorldRay, this lets a map on the camera's object shift the point first; without
    // one both rays are the same.
    if (auto map = camera ? camera->GetSceneObject()->TryGetComponent<IViewportPointMap>() : nullptr)
        point = map->Map(point);
    return GetInternalData().cameraState.ViewportPointToRay(point);
}

void TouchEventData::MoveCamera2D(Camera& camera) const {
    // The point grabbed when the drag began, seen through the camera of that moment. Since it is
    // worked out from the start each time, small errors do not add up over the drag.
    WorldPoint touched = Calc(dragCameraState.ViewportPointToRay(dragPosition), {});
    // Here the live camera is needed, not a sample, because the correction is added to its present
    // position.
    WorldPoint now = Calc(camera.ViewportToRay(GetInternalData().pos.vpos), {});
    if (!touched || !now) return;
    // If x = 3 was grabbed and x = 5 is now under the finger, the camera moves by -2 and brings 3
    // back below it. Its z stays as it is.
    Vector2 way = (*touched - *now).Xy();
    const Ref<Transform>& transform = camera.GetTransform();
    transform->SetPosition(transform->Position() + Vector3{way.x, way.y, 0});
}

}  // namespace Zelk
