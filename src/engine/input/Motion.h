#pragma once

#include "engine/input/Fwd.h"
#include "engine/math/Quaternion.h"

namespace Engine {

/// How the player holds and moves the device. Reads as at rest while it is not enabled, because measuring
/// costs power, and on devices that cannot tell.
class Motion {
public:
    static bool HasGyroscope();
    static void SetEnabled(bool enabled);

    /// Gravity and movement together, in units of the earth's gravity. Axes of the picture: x to its right,
    /// y to its top, z towards the player; an upright device at rest gives (0, -1, 0).
    static Vector3 Acceleration();
    /// Turns these axes into those of the earth: x and y level, z up, right-handed. Where level zero points
    /// is up to the device.
    static Quaternion Attitude();

private:
    friend class Input;
    friend struct InputState;
    static void Apply(const InputEvent& event);
    static void BeginFrame();
    static void Reset();
};

}  // namespace Engine
