#pragma once

#include "engine/physics/flat/Joint2D.h"

namespace Engine {

/// Holds on to one point of each of the two.
class AnchoredJoint2D : public Joint2D {
public:
    static const Type<AnchoredJoint2D> type;

    /// In the object's own space.
    Vector2 Anchor() const { return anchor; }
    void SetAnchor(Vector2 newAnchor);
    /// In that of the other, or in the world. While it configures itself, it is where the anchor was at
    /// first.
    Vector2 ConnectedAnchor() const { return connectedAnchor; }
    void SetConnectedAnchor(Vector2 newAnchor);
    void SetConnectedAnchorAutomatic(bool isAutomatic);

protected:
    void Configure() override;
    Vector2 WorldAnchor() const;
    Vector2 WorldConnectedAnchor() const { return FromConnected(connectedAnchor); }

private:
    // Saved.
    Vector2 anchor;
    Vector2 connectedAnchor;
    bool autoConfigureConnectedAnchor = true;
};

/// Keeps the two points at a distance.
class DistanceJoint2D : public AnchoredJoint2D {
public:
    static const Type<DistanceJoint2D> type;

    float Distance() const { return distance; }
    void SetDistance(float newDistance);
    void SetDistanceAutomatic(bool isAutomatic);

protected:
    void Configure() override;
    b2Joint* MakeJoint(b2Body& body, b2Body& other) const override;
    /// How often in a second it swings; 0 does not give way.
    virtual float Frequency() const { return 0; }
    virtual float DampingRatio() const { return 0; }

private:
    // Saved.
    float distance = 1;
    bool autoConfigureDistance = true;
};

/// Draws the two points back to a distance.
class SpringJoint2D final : public DistanceJoint2D {
public:
    static const Type<SpringJoint2D> type;

private:
    float Frequency() const override { return frequency; }
    float DampingRatio() const override { return dampingRatio; }

    // Saved.
    float frequency = 1;
    float dampingRatio = 0;  // 1 comes to rest without swinging.
};

/// Keeps the two as they stand to each other, as if glued at the anchor.
class FixedJoint2D final : public AnchoredJoint2D {
public:
    static const Type<FixedJoint2D> type;

private:
    b2Joint* MakeJoint(b2Body& body, b2Body& other) const override;
};

/// Brings its object to a place beside the other one, with no more than so much force.
class RelativeJoint2D final : public Joint2D {
public:
    static const Type<RelativeJoint2D> type;

    void SetOffsetAutomatic(bool isAutomatic);

private:
    void Configure() override;
    b2Joint* MakeJoint(b2Body& body, b2Body& other) const override;

    // Saved.
    Vector2 linearOffset;     // From the other one, along its axes.
    float angularOffset = 0;  // Degrees, counter-clockwise.
    float maxForce = 10000;
    float maxTorque = 10000;
    bool autoConfigureOffset = true;
};

}  // namespace Engine
