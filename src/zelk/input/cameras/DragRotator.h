#pragma once

#include "engine/scene/Transform.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// The last turns of something, in degrees.
class DeltaHistory {
public:
    void Set(Vector3 delta);
    /// The newest.
    Vector3 Get() const { return history[3]; }
    /// The longest; of equal ones the oldest.
    Vector3 GetMax() const;
    void Clear(Vector3 delta = {});

private:
    Vector3 history[4];  // The oldest first.
};

/// Base of what turns a transform with a finger and lets it spin on when that has gone. To be updated in each
/// frame. Angles in degrees.
class DragRotator {
public:
    /// What a finger does: its turn, or null, with which the target slows down and comes to rest.
    void Update(const TouchEventData* touch);
    void Stop();
    bool IsMoving() const { return inertia > 0.01f; }
    Quaternion Rotation() const { return target->Rotation(); }

    float angleFactor = 1;
    /// The part of the speed that is lost in a second.
    float decelerationFactor = 0.5f;
    float upClamp = 90;
    float downClamp = 90;
    /// To both sides of where the target looked when it was set. Below 0 there is no limit.
    float sideClamp = -1;

protected:
    ~DragRotator() = default;
    /// Zero when the finger rests.
    virtual Vector3 TurnOf(const TouchEventData& touch) const = 0;
    /// By what TurnOf has answered, now or a while ago.
    virtual void Turn(Vector3 delta) = 0;

    void Take(const Ref<Transform>& newTarget);
    void Limit();

    Ref<Transform> target;
    DeltaHistory deltaHistory;

private:
    void Release();
    /// Which way the thing looks that carries the target.
    float CarrierYaw() const;

    float defaultRotateY = 0;  // Seen from the carrier.
    float inertia = 0;         // From 1 to 0.
    Vector3 velocity;          // In a frame.
    bool prevDragging = false;
};

/// Turns a thing before the camera, as if the finger pushed its surface.
class ObjectRotator final : public DragRotator {
public:
    /// A way as long as the size turns it by 90 degrees.
    void SetTarget(const Ref<Transform>& newTarget, float size);
    /// At once, by a velocity on the screen.
    void Drag(Vector2 screenVelocity, const Transform& camera);

    bool YAxisOnly = false;

private:
    /// About the axes of the world.
    Vector3 TurnOf(const TouchEventData& touch) const override;
    void Turn(Vector3 delta) override;
    Vector3 ToWorld(Vector2 screen, const Transform& camera) const;

    float targetSize = 1;
};

/// Turns what carries a camera, so that the world follows the finger; or with a stick.
class CameraLookAroundRotator final : public DragRotator {
public:
    void SetRotationTarget(const Ref<Transform>& newTarget) { Take(newTarget); }
    void SetRotation(Quaternion rotation) { target->SetRotation(rotation); }

    using DragRotator::Update;
    /// By so many degrees to the right and up, as the camera sees it.
    void Update(const Transform& camera, Vector2 stick);
    using DragRotator::Limit;
    /// In this frame the player has turned it.
    bool IsOperating() const { return Length(deltaHistory.Get()) > 0.01f; }

    /// Turns the other way round.
    bool Inversed = false;

private:
    /// Down and to the right, whatever lies between: so the horizon stays where it is while one looks round.
    Vector3 TurnOf(const TouchEventData& touch) const override;
    void Turn(Vector3 delta) override;
    Vector3 StepOf(Vector2 way, const Transform& camera) const;
};

}  // namespace Zelk
