#pragma once

#include "engine/base/Type.h"
#include "zelk/app/time/WeightedMovingAverage.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Answers what the player does with small shocks of the device. This game has them switched off: nothing
/// vibrates, and nothing is measured.
class VibrationManager final : public Object {
public:
    static const Type<VibrationManager> type;
    static const Ref<VibrationManager>& Instance();

    void Vibrate() {}
    void Selection() {}
    void Success() {}
    void Warning() {}
    void Failure() {}
    void LightImpact() {}
    void MediumImpact() {}
    void HeavyImpact() {}
    /// Whether any of these does something now.
    bool use() const { return false; }

    static constexpr float StationaryThreshold = 0.01f;
    float AccelerationAvarage() const { return accWMA.Value(); }
    /// The device lies on something, on which it would rattle.
    bool IsStationaryState() const { return AccelerationAvarage() < StationaryThreshold; }

private:
    WeightedMovingAverage accWMA{10};
};

}  // namespace Zelk
