#pragma once

#include <optional>

#include "engine/base/Type.h"
#include "engine/math/Quaternion.h"

namespace Engine {

/// What a virtual camera asks of the camera that shows its picture. Degrees and metres, as in CameraSettings.
struct CameraLens {
    static const Type<CameraLens> type;

    bool isOrthographic = false;
    float orthographicSize = 5;
    float fieldOfView = 40;
    float nearClip = 0.3f;
    /// Width by height of the picture. Not for setting: read from the output camera with each update.
    float aspect = 16 / 9.f;
};

/// The order in which a virtual camera works out its picture: where it stands, where it looks, how it
/// trembles, and what is to be put right at the end.
enum class CameraStage : unsigned char { Body, Aim, Noise, Finalize };

/// A virtual camera's picture while it is worked out. The raw pose is the camera's own and is there again in
/// the next frame; the corrections are for this picture only.
struct CameraState {
    CameraLens lens;
    Vector3 rawPosition;
    Quaternion rawOrientation;
    Vector3 positionCorrection = {};
    /// In the camera's own space.
    Quaternion orientationCorrection = {};
    /// Empty without a look-at target.
    std::optional<Vector3> lookAtPoint = {};

    Vector3 Position() const { return rawPosition + positionCorrection; }
    Quaternion Orientation() const { return rawOrientation * orientationCorrection; }

    /// Between two pictures. It pans and tilts as on a tripod, so the horizon stays level on the way.
    static CameraState Mix(const CameraState& from, const CameraState& to, float t);
};

/// How much of a difference is made up in a step of `dt` seconds when 99 % of it shall take `seconds`. The
/// same at every frame rate. A negative step makes up all of it.
float Damped(float difference, float seconds, float dt);
Vector3 Damped(Vector3 difference, float seconds, float dt);
/// The short way round between two angles, -180 to 180.
float TurnBetween(float fromDegrees, float toDegrees);

}  // namespace Engine
