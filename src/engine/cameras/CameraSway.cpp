/*
 * Adds a smooth, endless wavering to the corrections of a picture, leaving the raw pose as it is,
 * so the sway does not pile up in the transform.
 */
#include "engine/cameras/CameraSway.h"

#include <numbers>

namespace Engine {
namespace {

/// -1 to 1, smooth, and for the eye without a pattern; another motion for each axis.
float Wander(double time, int axis) {
    double at = time + axis * 17.3;
    // The weights 1, 0.6 and 0.3 add up to 1.9, so the quotient stays within -1 and 1.
    return float((std::sin(at * 1.1) + 0.6 * std::sin(at * 2.3 * std::numbers::sqrt2) +
                  0.3 * std::sin(at * 4.1 * std::numbers::sqrt3)) /
                 1.9);
}

}  // namespace

const Type<CameraSway> CameraSway::type{"CameraSway",
                                        CameraStep::type,
                                        {
                                            {"degrees", &CameraSway::degrees},
                                            {"metres", &CameraSway::metres},
                                            {"speed", &CameraSway::speed},
                                        }};

void CameraSway::Change(const VirtualCamera& /*camera*/, CameraState& state, float dt) {
    // A negative step, which asks for no damping, must not run the motion backwards.
    time += std::max(dt, 0.f) * speed;
    Vector3 turn{Wander(time, 0), Wander(time, 1), Wander(time, 2) * 0.5f};
    Vector3 way{Wander(time, 3), Wander(time, 4), Wander(time, 5)};
    state.orientationCorrection = state.orientationCorrection * Quaternion::Euler(turn * degrees);
    // The raw orientation turns the offset from the camera's axes into the world's.
    state.positionCorrection += state.rawOrientation * way * metres;
}

}  // namespace Engine
