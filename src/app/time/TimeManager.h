#pragma once

#include <cstdint>
#include <optional>

#include "core/Fwd.h"
#include "engine/base/Object.h"
#include "engine/base/Stream.h"

namespace Zelk {

/// The clock of everything that goes on while the game stands still: effects, transitions, marks. Its real
/// time is smooth, because a hitch or a pause counts as a short frame. It also moves all tweens. In seconds;
/// the time of a frame is known before all other updates.
class TimeManager final : public Object {
public:
    static const Type<TimeManager> type;
    static const Ref<TimeManager>& Instance();
    TimeManager();

    // These answer without a clock, too.
    static double SmoothUnscaledTime() { return smoothUnscaledTime; }
    static double SmoothUnscaledDeltaTime() { return smoothUnscaledDeltaTime; }
    static float SmoothUnscaledTimef() { return float(smoothUnscaledTime); }
    static float SmoothUnscaledDeltaTimef() { return float(smoothUnscaledDeltaTime); }

    // Streams that tell how much time, or how many frames, have passed since the call, in whole intervals.
    // The first value, mostly 0, comes at once. Of several intervals that pass within one frame only the last
    // is told.

    Observable<double> OnIntervalScaledSeconds(double seconds) const;
    Observable<double> OnIntervalUnscaledSeconds(double seconds) const;
    Observable<double> OnIntervalSeconds(double seconds, bool unscaled) const {
        return unscaled ? OnIntervalUnscaledSeconds(seconds) : OnIntervalScaledSeconds(seconds);
    }
    Observable<std::int64_t> OnIntervalFrames(std::int64_t frames) const;
    Observable<std::int64_t> OnIntervalRenderedFrames(std::int64_t frames) const;

    /// No frame counts as longer than one at this rate. At first it is 20.
    void SetDinamicFramerateValue(float value) { dynamicFramerateValue = value; }

private:
    void Update();

    static inline double smoothUnscaledTime = 0;
    static inline double smoothUnscaledDeltaTime = 0.05;

    std::optional<double> lastUpdate;  // When it ended, by the clock of the machine.
    float dynamicFramerateValue = 20;
    ObservableValue<double> scaledSeconds;
    ObservableValue<double> unscaledSeconds;
    ObservableValue<std::int64_t> frames;
    ObservableValue<std::int64_t> renderedFrames;
};

}  // namespace Zelk
