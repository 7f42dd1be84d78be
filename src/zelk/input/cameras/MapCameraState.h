#pragma once

#include "zelk/input/cameras/CameraOperationState.h"
#include "zelk/input/cameras/OutsideEye.h"

namespace Zelk {

/// The camera looks down on the layout: a finger slides it over the ground, two fingers turn, tilt and zoom
/// it. What they touch stays below them. It wants nothing above it for 200 m, and leaves a hall with the
/// first gesture. Distances in metres, angles in degrees.
class MapCameraState final : public CameraOperationState {
public:
    MapCameraState& InitializeSettings();
    MapCameraState& SetMinFov(float degrees);
    MapCameraState& SetMaxFov(float degrees);
    /// Between which the player can choose how far away he is from what he looks at.
    MapCameraState& SetDistances(float newNearest, float newFarthest);
    /// For the middle of the view, while the player slides it.
    MapCameraState& SetBounds(const Bounds& newBounds);

    /// Flies nearer or farther until the box fills about half the height of the picture, and round it where
    /// something would hide it. It is in the middle of the view, or what the player holds, which comes there.
    /// Fingers do not zoom meanwhile.
    void MapCameraZoomUp(const Bounds& box);
    /// In each frame in which the player has something in his hand: the camera turns, tilts and zooms about
    /// that place, which so stays where it is in the picture.
    void KeepInView(Vector3 point);

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void Update();
    void Pinch(const PinchEventData& pinch);

    /// What the camera looks at. While it turns, that stays the same.
    Vector3 UpdateLookAtCenterPos();
    /// Where the camera is now: others move it, too. Each gesture begins with it.
    OutsideEye& Eye();
    void PutEye();
    /// What the player holds is in the middle of the view.
    void HoldMiddle();
    /// The player moves the eye, and the middle of the view does not leave the bounds. See OutsideEye.
    /// Answers how far that is.
    float Go(const Function<Vector3(Vector3)>& moved, Quaternion turn, Vector3 toward);
    float Go(const Function<Vector3(Vector3)>& moved) { return Go(moved, {}, eye.Toward()); }
    /// The ground goes with the finger.
    void Drag(const TouchEventData& touch);
    /// So does what it touches at that height. Nobody is told. Answers how far the camera has come.
    float Follow(const TouchEventData& touch, float height);
    /// By so much, as long as that is neither too near nor too far from the point, which stays where it is in
    /// the picture.
    void Zoom(float factor, Vector3 about);
    void ZoomUp();
    /// From where one sees the box best, without going far: degrees downwards and to the side.
    Vector2 FindFreeView(const Bounds& box);
    void Rotate(Vector2 degrees);
    void Turn(float degrees, Vector3 about);
    void Tilt(float degrees);

    float minFov = -1;
    float maxFov = -1;
    float nearest = 1;
    float farthest = 400;
    Bounds bounds;
    Vector3 centerPos;
    int centerPosResetCountdown = 0;  // Updates in which a turn keeps its centre.
    OutsideEye eye;
    Vector3 zoomedAbout;  // By two fingers.
    Bounds zoomUpBounds;
    Vector2 zoomUpTurn;                        // See FindFreeView.
    Vector3 zoomUpAhead = Vector3::Forward();  // To the box, seen from the eye. In the end straight ahead.
    bool zoomUping = false;
};

}  // namespace Zelk
