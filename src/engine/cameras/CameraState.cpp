/*
 * Holds the arithmetic that the camera steps and the brain share: mixing two pictures, damping a
 * difference, and finding the short turn between two angles.
 */
#include "engine/cameras/CameraState.h"

namespace Engine {

const Type<CameraLens> CameraLens::type{"CameraLens",
                                        {
                                            {"isOrthographic", &CameraLens::isOrthographic},
                                            {"orthographicSize", &CameraLens::orthographicSize},
                                            {"fieldOfView", &CameraLens::fieldOfView},
                                            {"nearClip", &CameraLens::nearClip},
                                        }};

CameraState CameraState::Mix(const CameraState& from, const CameraState& to, float t) {
    CameraState mixed = to;
    mixed.rawPosition = Engine::Mix(from.Position(), to.Position(), t);
    Vector3 angles = from.Orientation().ToEuler(), ends = to.Orientation().ToEuler();
    // From 350 to 150 degrees the short turn is +160, so halfway is 430, which is 70.
    for (int axis = 0; axis < 3; axis++) angles[axis] += TurnBetween(angles[axis], ends[axis]) * t;
    mixed.rawOrientation = Quaternion::Euler(angles);
    // The corrections are already in the mixed pose; left in place they would count twice.
    mixed.positionCorrection = {};
    mixed.orientationCorrection = {};

    mixed.lens.nearClip = Engine::Mix(from.lens.nearClip, to.lens.nearClip, t);
    // There is nothing between a perspective picture and an orthographic one.
    if (from.lens.isOrthographic == to.lens.isOrthographic) {
        mixed.lens.fieldOfView = Engine::Mix(from.lens.fieldOfView, to.lens.fieldOfView, t);
        mixed.lens.orthographicSize = Engine::Mix(from.lens.orthographicSize, to.lens.orthographicSize, t);
    }
    return mixed;
}

float Damped(float difference, float seconds, float dt) {
    constexpr float least = 1e-4f;
    // Tiny differences are made up whole, so a damped motion arrives instead of creeping on.
    if (dt < 0 || seconds < least || std::abs(difference) < least) return difference;
    if (dt < least) return 0;
    constexpr float hundred = 4.6051702f;  // Its logarithm: one hundredth is left.
    // With dt equal to seconds 0.01 is left. What is left multiplies from step to step, so two
    // half steps leave 0.1 * 0.1, the same.
    return difference * (1 - std::exp(-hundred * dt / seconds));
}

Vector3 Damped(Vector3 difference, float seconds, float dt) {
    float length = Length(difference);
    // Damping the length and not each axis keeps the way straight.
    return length > 0 ? difference * (Damped(length, seconds, dt) / length) : difference;
}

float TurnBetween(float fromDegrees, float toDegrees) {
    return std::remainder(toDegrees - fromDegrees, 360.f);
}

}  // namespace Engine
