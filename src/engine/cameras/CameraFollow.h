#pragma once

#include "engine/cameras/CameraStep.h"

namespace Engine {

/// Keeps the virtual camera beside its follow target.
class CameraFollow final : public CameraStep {
public:
    static const Type<CameraFollow> type;

    CameraStage Stage() const override { return CameraStage::Body; }
    void Change(const VirtualCamera& camera, CameraState& state, float dt) override;

    // Saved.
    /// From the target, in metres: to its right, up, and ahead.
    Vector3 offset{0, 5, -10};
    /// Otherwise the offset is along the axes of the world.
    bool turnsWithTarget = true;
    /// Seconds in which it makes up 99 % of a distance.
    float damping = 1;
};

}  // namespace Engine
