#include "engine/cameras/CameraComposer.h"

namespace Engine {
namespace {

/// Where a point of the picture lies, seen from the camera.
Vector3 DirectionOf(Vector2 place, const CameraLens& lens) {
    if (lens.isOrthographic) return Vector3::Forward();
    float height = std::tan(Radians(lens.fieldOfView / 2));
    return Normalized(Vector3{(place.x * 2 - 1) * height * lens.aspect, (place.y * 2 - 1) * height, 1});
}

/// Pitch and yaw that bring `seen`, a direction in the camera's space, to `wanted` in the world.
Vector3 LevelAngles(Vector3 seen, Vector3 wanted, float presentYaw) {
    float reach = Length(Vector2{seen.y, seen.z});
    float pitch = std::atan2(seen.y, seen.z) - std::asin(std::clamp(wanted.y / reach, -1.f, 1.f));
    Vector3 tilted = Quaternion::Euler({Degrees(pitch), 0, 0}) * seen;
    // Straight above or below the target every heading is as good: it keeps its own.
    constexpr float least = 0.01f;
    bool hasHeading = Length(Vector2{wanted.x, wanted.z}) > least;
    float yaw = std::atan2(wanted.x, wanted.z) - std::atan2(tilted.x, tilted.z);
    return {Degrees(pitch), hasHeading ? Degrees(yaw) : presentYaw, 0};
}

}  // namespace

const Type<CameraComposer> CameraComposer::type{
    "CameraComposer",
    CameraStep::type,
    {{"place", &CameraComposer::place}, {"damping", &CameraComposer::damping}}};

void CameraComposer::Aim(CameraState& state, Vector2 place, float damping, float dt) {
    if (!state.lookAtPoint) return;
    Vector3 wanted = Normalized(*state.lookAtPoint - state.Position());
    if (wanted == Vector3()) return;

    Vector3 angles = state.rawOrientation.ToEuler();
    Vector3 ends = LevelAngles(DirectionOf(place, state.lens), wanted, angles.y);
    Vector3 turn;
    for (int axis = 0; axis < 3; axis++) turn[axis] = TurnBetween(angles[axis], ends[axis]);
    if (AreClose(turn, {})) return;
    for (int axis = 0; axis < 3; axis++) angles[axis] += Damped(turn[axis], damping, dt);
    state.rawOrientation = Quaternion::Euler(angles);
}

}  // namespace Engine
