#pragma once

#include "engine/cameras/CameraStep.h"
#include "zelk/input/Fwd.h"

namespace Zelk {

/// Shakes the virtual camera on its object, less and less: when a train passes, or something falls.
class KinomaShaker final : public CameraExtension {
public:
    static const Type<KinomaShaker> type;

    /// For so many seconds, by so many metres along each axis at most. Begins anew when it shakes already.
    void Shake(float newDuration, float newMagnitude, float newFrequency);

    void AfterStage(const VirtualCamera& camera, CameraStage stage, CameraState& state, float dt) override;

    // Saved.
    float magnitude = 0;
    float duration = 0;
    float frequency = 0;

private:
    // This run only.
    float time = 0;
    Vector3 randomPos;  // Where each axis reads its noise.
};

}  // namespace Zelk
