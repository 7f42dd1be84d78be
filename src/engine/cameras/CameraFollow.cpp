/*
 * Moves a virtual camera's raw position towards an offset from its follow target, and leaves it
 * alone when there is no target.
 */
#include "engine/cameras/CameraFollow.h"

#include "engine/cameras/VirtualCamera.h"
#include "engine/scene/Transform.h"

namespace Engine {

const Type<CameraFollow> CameraFollow::type{"CameraFollow",
                                            CameraStep::type,
                                            {
                                                {"offset", &CameraFollow::offset},
                                                {"turnsWithTarget", &CameraFollow::turnsWithTarget},
                                                {"damping", &CameraFollow::damping},
                                            }};

void CameraFollow::Change(const VirtualCamera& camera, CameraState& state, float dt) {
    if (!camera.follow) return;
    // A train that climbs or leans does not swing the camera up and down.
    Quaternion heading;
    if (turnsWithTarget) heading = Quaternion::Euler({0, camera.follow->Rotation().ToEuler().y, 0});
    Vector3 wanted = camera.follow->Position() + heading * offset;
    // The raw position came from the transform and goes back there after the update, so each step
    // makes up part of what the last one left.
    state.rawPosition += Damped(wanted - state.rawPosition, damping, dt);
}

}  // namespace Engine
