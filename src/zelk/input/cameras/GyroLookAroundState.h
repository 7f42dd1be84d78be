#pragma once

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera stays where it is and looks where the player points the device; a pinch zooms. On a device that
/// cannot tell how it is held, it goes on looking where it did.
class GyroLookAroundState final : public CameraOperationState {
public:
    /// Where the camera looks now becomes straight ahead.
    GyroLookAroundState& InitializeSettings();
    /// At the end the camera looks where it did.
    GyroLookAroundState& SetResetTransform(bool resets);

    /// From the device's right-handed axes, z up, to those of the world.
    static Quaternion R2L(Quaternion attitude);

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void Aim();

    bool lookAroundResetTransformSetting = false;
    bool gyroBool = false;  // There is a gyroscope.
    Quaternion startRot;    // The heading.
};

}  // namespace Zelk
