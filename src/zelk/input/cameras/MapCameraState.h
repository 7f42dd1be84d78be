#pragma once

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera looks down on the layout: a finger slides it over the ground, two fingers turn, tilt and zoom
/// it. What they touch stays below them. Distances in metres, angles in degrees.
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
    /// something would hide it. Fingers do not zoom meanwhile.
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
    /// The middle of the view on the ground, whatever stands there.
    Vector3 GroundInView();
    /// The ground goes with the finger.
    void Drag(const TouchEventData& touch);
    /// So does the point that it holds. Nobody is told. Answers how far the camera has come.
    float Follow(const TouchEventData& touch, Vector3 point);
    float Slide(Vector3 way);
    void Translate(Vector3 way);
    /// By so much, as long as that is neither too near nor too far from the point, which stays where it is in
    /// the picture.
    void Zoom(float factor, Vector3 about);
    void ZoomUp();
    /// From where one sees the box best, without going far: degrees downwards and to the side.
    Vector2 FindFreeView(const Bounds& box);
    void Rotate(Vector2 degrees);
    void Turn(float degrees, Vector3 about);
    void Tilt(float degrees);
    /// The middle of the view does not leave the bounds. Answers how far the camera has come.
    Vector3 MoveCamera(Vector3 position, Quaternion rotation);

    // The player may put the camera into a house, a tree or a hill. Then it is shown from outside of it: on
    // the line through what he holds, which so stays where it is in the picture. It is back as soon as there
    // is room.

    /// Answers what he holds there: what he has held before, or what is found now.
    Vector3 TakeHold(Ray ray, const Function<Vector3(Ray)>& find);
    /// For the gamepad.
    Vector3 TakeMiddle();
    /// From the camera to what he holds.
    Vector3 Toward() const;
    /// Unless something is in the way. Then it comes after.
    void Go(Vector3 position);
    /// Where the camera is now, the player wants it.
    void StayHere();
    void StayOutside();
    /// The next place of the camera on its way.
    Vector3 Approach();
    /// Where the camera shall be shown.
    Vector3 FindRoom(Vector3 chosen, Vector3 velocity) const;
    /// One can look around there.
    bool IsOpen(Vector3 eye) const;
    /// By which the camera comes there. Who only looks ahead asks for that later: the search takes long.
    enum class Way { Any, Straight, Unknown };
    /// How far behind a chosen place there is room; below 0 that is before it. Empty when there is none.
    std::optional<float> FindWayOut(Vector3 chosen, Way way = Way::Any) const;

    float minFov = -1;
    float maxFov = -1;
    float nearest = 1;
    float farthest = 400;
    Bounds bounds;
    Vector3 centerPos;
    int centerPosResetCountdown = 0;  // Updates in which a turn keeps its centre.
    Vector3 aside;                    // From the camera to where the player has put it.
    Vector3 shown;                    // Where this state has left the camera. Others move it, too.
    Vector3 lastChosen;               // By the player, in the last update.
    Vector3 held{0, 0, 1};            // Toward what he holds, seen from the camera.
    Vector3 heldPoint;
    Vector3 pinched;  // The point between two fingers, or below the mouse when its wheel turned.
    std::vector<Vector3> wayThere;  // Of the camera, with its corners.
    float speed = 0;                // On that way, in metres a second.
    float nearness = 0;             // How far away what he looks at was when he chose the place.
    bool isSettled = false;         // Nothing is to be done until he goes on.
    Bounds zoomUpBounds;
    Vector2 zoomUpTurn;  // See FindFreeView.
    bool zoomUping = false;
};

}  // namespace Zelk
