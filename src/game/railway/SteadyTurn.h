#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

/// Turns its object steadily: the sails of a windmill, clouds that drift round the sky.
class SteadyTurn final : public Engine::Component {
public:
    static const Engine::Type<SteadyTurn> type;

private:
    void OnUpdate() override;

    /// Degrees a second around the object's own axes.
    Engine::Vector3 speed;  // Saved.
};
