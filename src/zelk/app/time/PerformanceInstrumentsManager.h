#pragma once

#include "engine/scene/Component.h"
#include "zelk/app/time/WeightedMovingAverage.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Measures what frames cost, from when it is first asked. What is not known yet is -1.
class PerformanceInstrumentsManager final : public Component {
public:
    static const Type<PerformanceInstrumentsManager> type;
    static const Ref<PerformanceInstrumentsManager>& Instance();

    /// Frames a second, over a tenth of one.
    float RealFPS() const { return fpsValue; }
    /// From the first update to the last, in milliseconds, over 5 frames.
    float CpuUpdateTimeMilliSeconds() const { return Read(cpuTimeValue); }
    /// From there to the end of the frame.
    float GpuRenderTimeMilliSeconds() const { return Read(gpuTimeValue); }

private:
    class FirstExecutionOrder;
    class LastExecutionOrder;

    static float Read(const WeightedMovingAverage& average) {
        return average.IsEnabled() ? average.Value() : -1;
    }
    void OnCreate() override;
    void BeginUpdates();
    void EndUpdates();
    void EndFrame();

    // By the clock of the machine, in seconds.
    double updatesBegan = 0;
    double updatesEnded = 0;
    double fpsBegan = 0;
    int frameCount = 0;  // Since then.

    float fpsValue = -1;
    float gpuTime = 0;  // Of the last frame that was drawn, in milliseconds.
    bool isDrawn = true;
    WeightedMovingAverage cpuTimeValue{5};
    WeightedMovingAverage gpuTimeValue{5};
};

}  // namespace Zelk
