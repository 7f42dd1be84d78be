#pragma once

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera stays where it is, also on a train, and looks around: a finger or the gamepad turns it, a pinch
/// zooms.
class LookAroundState final : public CameraOperationState {
public:
    LookAroundState& InitializeSettings();
    /// See LookAroundSettings.
    LookAroundState& SetClamp(float side) { return SetClamp(side, 50, 65); }
    LookAroundState& SetClamp(float side, float up, float down);
    /// At the end the camera looks where it did.
    LookAroundState& SetResetTransform(bool resets);

    using CameraOperationState::Zoom;

private:
    void OnInitialize() override;
    void Begin();
    void End();

    LookAroundSettings vLookAroundSettings;
    bool lookAroundResetTransformSetting = false;
};

}  // namespace Zelk
