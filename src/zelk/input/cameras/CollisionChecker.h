#pragma once

#include <optional>

#include "engine/base/Task.h"
#include "engine/cameras/CameraStep.h"
#include "engine/physics/Fwd.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// The body of a camera that walks through a layout: hangs below it, as high as its eyes. Stands on the
/// camera's object for as long as the walk of LookAroundMoveState lasts.
///
/// Walls stop it, and rails carry it to the first free place on their other side.
class CollisionChecker final : public CameraExtension {
public:
    static const Type<CollisionChecker> type;

    /// Once, before all else. One that floats goes through everything.
    void Init(float height, bool isFloating);

    Vector3 FootPoint() const;
    void SetFootPoint(Vector3 point);
    /// The feet stand, or nearly so.
    bool IsGround() const;
    /// The last move has ended on something to stand on.
    bool IsGrounded() const;
    /// Puts the feet on what is below them, if there is anything.
    void Land();

    /// As far as it gets. Nothing moves it while it is on its way across the rails.
    void Move(Vector3 motion);
    bool IsWarping() const { return warping; }

    /// Up a step the body goes at once. The eyes follow.
    void AfterStage(const VirtualCamera& camera, CameraStage stage, CameraState& state, float dt) override;

private:
    void OnControllerHit(const Ref<Component>& collider) override;
    /// Those that are too near for a place beside them; null without any.
    Ref<Component> FindRails() const;
    Vector3 WayAcross(const Transform& rails) const;
    void Cross(Vector3 way);
    Task<> Warp(Vector3 place);
    /// Empty when there is nothing but rails.
    std::optional<Vector3> FindPlaceBeyond(Vector3 way) const;
    bool IsFree(Vector3 place) const;

    Ref<CharacterController> controller;
    float eyeHeight = 0;
    bool floating = false;
    bool warping = false;
    double prevTime = -1;    // Of the last crossing that was shown.
    Ref<Component> touched;  // Rails, in the present move.
    float eyesBehind = 0;
};

}  // namespace Zelk
