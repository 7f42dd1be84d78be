#pragma once

#include "engine/physics/flat/Rigidbody2D.h"

class b2Joint;

namespace Engine {

/// Joins the Rigidbody2D of its object to another one, or to the world when there is none. The two go through
/// each other.
///
/// What a joint is to find out by itself ("autoConfigure"), it takes from where both stand when it is
/// enabled.
class Joint2D : public Component {
public:
    static const Type<Joint2D> type;

    const Ref<Rigidbody2D>& ConnectedBody() const { return connectedBody; }
    void SetConnectedBody(const Ref<Rigidbody2D>& body);

protected:
    /// Looks where both stand.
    virtual void Configure() = 0;
    virtual b2Joint* MakeJoint(b2Body& body, b2Body& other) const = 0;
    /// To be called when a number has changed.
    void MarkChanged();

    /// In the space of the connected body, or of the world.
    Vector2 ToConnected(Vector2 point) const;
    Vector2 FromConnected(Vector2 point) const;

private:
    friend class FlatWorld;
    void OnEnable() override;
    void OnDisable() override;

    // Saved.
    Ref<Rigidbody2D> connectedBody;

    // This run only.
    b2Joint* joint = nullptr;
};

}  // namespace Engine
