#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

class b2Body;

namespace Engine {

/// Gives its object, with the flat colliders on it and below it, to the flat physics to move. Putting the
/// transform somewhere else is fine at any time. It weighs 1 for each square metre of its colliders.
class Rigidbody2D final : public Component {
public:
    static const Type<Rigidbody2D> type;

    /// Metres per second. Zero while it is not enabled.
    Vector2 Velocity() const;
    void SetVelocity(Vector2 velocity);
    /// Pushes at its middle during the next fixed step.
    void AddForce(Vector2 force);

private:
    friend class FlatWorld;
    void OnEnable() override;
    void OnDisable() override;

    // This run only.
    b2Body* body = nullptr;         // While it is enabled.
    unsigned transformVersion = 0;  // That the body agrees with.
};

}  // namespace Engine
