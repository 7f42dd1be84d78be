#pragma once

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera looks down on the layout: a finger slides it over the ground, two fingers turn, tilt and zoom
/// it. Distances in metres, angles in degrees.
class MapCameraState final : public CameraOperationState {
public:
    MapCameraState& InitializeSettings();
    MapCameraState& SetMinFov(float degrees);
    MapCameraState& SetMaxFov(float degrees);
    /// Between which the player can choose how far away he is from what he looks at.
    MapCameraState& SetDistances(float newNearest, float newFarthest);
    /// For the middle of the view, while the player slides it.
    MapCameraState& SetBounds(const Bounds& newBounds);

    /// Flies nearer or farther until the box fills about half the height of the picture. Fingers do not zoom
    /// meanwhile.
    void MapCameraZoomUp(const Bounds& box);

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void Update();
    void Pinch(const PinchEventData& pinch);

    /// What of the ground the camera looks at.
    Vector3 UpdateLookAtCenterPos();
    float DistanceToCenter();
    /// The ground goes with the finger.
    void Slide(Vector2 pixels);
    /// To the right and ahead, in metres.
    void Translate(Vector2 way);
    void Zoom(float amount);
    void ZoomUp();
    void Rotate(Vector2 degrees);
    void Turn(float degrees);
    void Tilt(float degrees);
    /// Looks at the centre from there.
    void PlaceCamera(Vector3 position);

    float minFov = -1;
    float maxFov = -1;
    float nearest = 1;
    float farthest = 400;
    Bounds bounds;
    Vector3 centerPos;
    int centerPosResetCountdown = 0;  // Updates in which a turn keeps its centre.
    Bounds zoomUpBounds;
    bool zoomUping = false;
};

}  // namespace Zelk
