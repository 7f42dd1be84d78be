#pragma once

#include <optional>

#include "zelk/input/cameras/CameraOperationState.h"

namespace Zelk {

/// The camera is somebody who walks through the layout: on the ground, up steps, never into a wall. When he
/// walks into the rails, he is carried across them. A finger turns his head, a pinch zooms; sticks and keys
/// also walk and jump.
///
/// Whoever has sticks on the screen hands them over in each frame, at rest, too: gravity only works in a
/// Move. Outside the walk none of this does anything, and queries answer with zero.
class LookAroundMoveState final : public CameraOperationState {
public:
    /// All but the place to restart from.
    LookAroundMoveState& InitializeSettings();
    /// See LookAroundSettings.
    LookAroundMoveState& SetClamp(float side) { return SetClamp(side, 50, 65); }
    LookAroundMoveState& SetClamp(float side, float up, float down);
    /// Flies to where he looks, through everything.
    LookAroundMoveState& SetFloating(bool floats);
    /// What he looks at. He goes round it, and it stays in his view.
    LookAroundMoveState& SetSubject(const Bounds& newSubject);
    /// Of his eyes, in metres.
    LookAroundMoveState& SetHeight(float newHeight);
    /// At the end the camera is where it was.
    LookAroundMoveState& SetResetTransform(bool resets);
    /// Where he is put when he has fallen off the layout; without it, where he began.
    LookAroundMoveState& SetRestartPosition(const TransformState& position);

    /// To his right and ahead, at most 1 long.
    void Move(Vector2 value);
    void Rotate(Vector2 value);
    void Jump();
    Vector3 GetFootPoint() const;
    /// Of his head.
    Quaternion GetRotation() const;
    bool IsGround() const;
    /// Puts him on the ground below.
    void Land();

private:
    void OnInitialize() override;
    void Begin();
    void End();
    void Restart();
    void KeepSubjectInView();

    LookAroundSettings vLookAroundMoveSettings;
    bool lookAroundMoveResetTransformSetting = false;
    bool floating = false;
    float height = 1.7f;
    std::optional<Bounds> subject;
    std::optional<TransformState> restartPosition;

    // Of the present walk.
    Ref<CollisionChecker> cchecker;
    TransformState start;
    Vector3 velocity;
    bool jump = false;
    std::int64_t fallFrame = -1;  // In which he has fallen last.
};

}  // namespace Zelk
