#pragma once

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera circles what it looks at: a finger turns it, a pinch zooms, and the gamepad also carries the
/// centre about.
class FreeLookState final : public CameraOperationState {
public:
    struct FreeLookSettings {
        // Degrees. Below 0 there is no limit to the sides.
        float sideClamp = -1;
        float upClamp = 50;
        float downClamp = 65;
        // Only kept: the distance stays what it was.
        float nearClamp = 1;
        float farClamp = 1000;
        Vector3 offsetLookat;
        /// For the centre, when the gamepad moves it.
        Bounds bounds{{}, Vector3::One() * 50000};
        /// Metres per second.
        float translateVelocity = 1;
    };

    FreeLookState& InitializeSettings();
    FreeLookState& SetClampSettings(float side, float up, float down, float near, float far);
    FreeLookState& SetTranslateVelocity(float velocity);
    FreeLookState& SetBounds(const Bounds& bounds);
    /// Looks beside the centre.
    FreeLookState& SetLookAtOffset(Vector3 offset);
    /// At the end the camera is where it was.
    FreeLookState& SetResetTransform(bool resets);

    /// Carries the centre there.
    void Translate(Vector3 targetPosition, float seconds);

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void Turn(const TouchEventData* touch);
    void Turn(Vector2 stick);
    void Move(Vector2 stick);
    void PlaceCamera();

    FreeLookSettings vFreeLookSettings;
    bool resetTransformSetting = false;
    Tween glide;  // Of the centre.
};

}  // namespace Zelk
