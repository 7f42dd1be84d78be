#pragma once

#include <cstdint>
#include <optional>

#include "engine/base/Object.h"
#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The clock for everything that goes on while game time is stopped: effects, transitions, marks. Its real
/// time is smooth, because a hitch or a pause counts as a short frame. It also moves all tweens. In seconds;
/// the time of a frame is known before all other updates.
class TimeManager final : public Object {
public:
    static const Type<TimeManager> type;
    static const Ref<TimeManager>& Instance();
    TimeManager();

    // These work without an instance, too.
    static double SmoothUnscaledTime() { return smoothUnscaledTime; }
    static double SmoothUnscaledDeltaTime() { return smoothUnscaledDeltaTime; }
    static float SmoothUnscaledTimef() { return float(smoothUnscaledTime); }
    static float SmoothUnscaledDeltaTimef() { return float(smoothUnscaledDeltaTime); }

    // Streams of the time, or the number of frames, that has passed since the call, in whole intervals. The
    // first value, mostly 0, comes at once. Of several intervals that pass within one frame only the last
    // gives a value.

    Observable<double> OnIntervalScaledSeconds(double seconds) const;
    Observable<double> OnIntervalUnscaledSeconds(double seconds) const;
    Observable<double> OnIntervalSeconds(double seconds, bool unscaled) const {
        return unscaled ? OnIntervalUnscaledSeconds(seconds) : OnIntervalScaledSeconds(seconds);
    }
    Observable<std::int64_t> OnIntervalFrames(std::int64_t frames) const;
    Observable<std::int64_t> OnIntervalRenderedFrames(std::int64_t frames) const;

    /// A frame counts at most as long as one at this rate. At first it is 20.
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
