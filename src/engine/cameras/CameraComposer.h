#pragma once

#include "engine/cameras/CameraStep.h"

namespace Engine {

/// Turns the virtual camera so that its look-at target has a certain place in the picture, with a level
/// horizon. A virtual camera without a step for its aim does the same with the usual settings.
class CameraComposer final : public CameraStep {
public:
    static const Type<CameraComposer> type;

    static constexpr Vector2 middle{0.5f, 0.5f};
    static constexpr float usualDamping = 0.5f;
    /// Does nothing without a look-at point.
    static void Aim(CameraState& state, Vector2 place, float damping, float dt);

    CameraStage Stage() const override { return CameraStage::Aim; }
    void Change(const VirtualCamera& /*camera*/, CameraState& state, float dt) override {
        Aim(state, place, damping, dt);
    }

    // Saved.
    /// In the picture, from 0 to 1, from the bottom left.
    Vector2 place = middle;
    /// Seconds in which it makes up 99 % of a turn.
    float damping = usualDamping;
};

}  // namespace Engine
