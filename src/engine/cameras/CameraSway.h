#pragma once

#include "engine/cameras/CameraStep.h"

namespace Engine {

/// Lets the virtual camera sway as if held in a hand.
class CameraSway final : public CameraStep {
public:
    static const Type<CameraSway> type;

    CameraStage Stage() const override { return CameraStage::Noise; }
    void Change(const VirtualCamera& camera, CameraState& state, float dt) override;

    // Saved.
    /// How far it turns and moves at most.
    float degrees = 0.5f;
    float metres = 0;
    /// 1 is a calm hand.
    float speed = 1;

private:
    double time = 0;
};

}  // namespace Engine
