#pragma once

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera keeps its direction: two fingers, or the gamepad, slide it along its picture and zoom it, as
/// far as the limits allow. One finger is left to others.
class TranslateScaleCameraState final : public CameraOperationState {
public:
    /// All but SetResetTransform.
    TranslateScaleCameraState& InitializeSettings();
    /// At the end the camera is where it was.
    TranslateScaleCameraState& SetResetTransform(bool resets);
    TranslateScaleCameraState& SetBasePoint(Vector3 point);
    /// For the scale of the zoom. Up to 0 there is no limit, here and below.
    TranslateScaleCameraState& SetScaleLimit(float min, float max);
    /// To both sides, and up and down, in metres.
    TranslateScaleCameraState& SetTranslateLimit(float x, float y);
    TranslateScaleCameraState& SetTranslateSpeed(float speed);

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void Pinch(const PinchEventData& pinch);
    void Translate(Vector2 way);
    void Scale(float factor);

    struct Settings {
        Vector3 basePoint;
        float limitMin = -1;
        float limitMax = -1;
        Vector2 limit{-1, -1};
        float translateSpeed = 1;
    };
    Settings settings;
    bool resetTransformSetting = false;
    Vector3 cameraPos;     // At the beginning.
    Vector2 cameraAddPos;  // From there, along the picture.
};

}  // namespace Zelk
