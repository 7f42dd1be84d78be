#pragma once

#include <optional>

#include "zelk/input/cameras/RememberedCamera.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

namespace Zelk {

/// Base of the states in which the player has a hand on the view. Remembers what the camera was like, and
/// aims it with the manager's pivot.
class CameraOperationState : public VirtualCameraManager::State {
protected:
    /// How far the player can turn his head, in degrees. Below 0 there is no limit to the sides.
    struct LookAroundSettings {
        float sideClamp = -1;
        float upClamp = 50;
        float downClamp = 65;
    };

    const Ref<VirtualCamera>& Camera() const { return Parent()->ActiveVC(); }
    /// False without a camera.
    bool RememberCamera();
    /// For the camera: what carries that carries the pivot, too, but does not take it along when it is
    /// destroyed.
    void TakePivot();
    /// What the camera looks at; empty without a target.
    std::optional<Vector3> FindAim() const;
    /// Takes the pivot and puts it on the camera, with its point on what the camera looks at.
    void AimPivotFromCamera();
    /// The camera stays and looks where the pivot does.
    void BeginLookAround(const LookAroundSettings& settings);
    // Turns the head: with a finger, or null for none, with a stick, and nearer or farther.
    void Turn(const TouchEventData* touch);
    void Turn(Vector2 stick, float degreesPerSecond = 100);
    void Zoom(float factor);
    void ZoomWithStick(float zoom);
    void StartRotator(float decelerationFactor, Vector3 sideUpDown, bool isInversed);
    /// The camera is as it was, or goes on looking where the player has left it, also on a train.
    void ReleaseCamera(bool isReset);
    /// For states that the left stick moves, in each frame. Meanwhile the cross and the arrow keys alone move
    /// what is selected on the screen. Where the arrow keys move the state as well, they leave that to the
    /// cross and the Tab key.
    static void TakeStick(bool withArrowKeys = false);
    /// The player moves what is selected, and not the camera.
    static bool IsSelecting();
    /// The nearest point of the box.
    static Vector3 HeldIn(const Bounds& bounds, Vector3 point);
    void TellOperating() { Parent()->operating.Push(); }

private:
    void LookAtPoint();

    RememberedCamera before;
};

}  // namespace Zelk
