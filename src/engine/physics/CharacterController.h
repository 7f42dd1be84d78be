#pragma once

#include "engine/physics/Collider.h"

namespace Engine {

/// A capsule that walks: it slides along walls, climbs steps and gentle slopes, and falls only as far as it
/// is told. It always stands upright, whichever way its object looks. Triggers notice it without a rigidbody.
///
/// Colliders on its object and below do not stop it. While it is disabled, and also otherwise, the transform
/// may simply be put somewhere else.
class CharacterController final : public Collider {
public:
    static const Type<CharacterController> type;

    /// Along the axes of the world, from the object's position.
    Vector3 Center() const { return center; }
    void SetCenter(Vector3 newCenter);
    float Radius() const { return radius; }
    void SetRadius(float newRadius);
    /// With the round caps.
    float Height() const { return height; }
    void SetHeight(float newHeight);
    /// The highest step that is climbed while walking.
    void SetStepHeight(float newHeight) { stepHeight = newHeight; }
    /// It goes through what is on these layers, one bit each.
    void SetPassedLayers(unsigned layers) { passedLayers = layers; }

    /// Goes as far as colliders allow, then tells the components of its object what it has run into. Nothing
    /// happens while it is not active and enabled.
    void Move(Vector3 motion);
    /// It stood on something after the last move.
    bool IsGrounded() const { return isGrounded; }

private:
    Detail::Shape MakeShape() const override;
    bool MovesByItself() const override { return true; }

    // Saved.
    Vector3 center;
    float radius = 0.5f;
    float height = 2;
    float slopeLimit = 45;  // The steepest ground to stand on, in degrees.
    float stepHeight = 0.3f;

    // This run only.
    unsigned passedLayers = 0;
    bool isGrounded = false;
};

}  // namespace Engine
