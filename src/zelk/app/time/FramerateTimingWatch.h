#pragma once

namespace Zelk {

/// Lets something happen so many times a second, and not in every frame:
///
///     if (watch.IsTimingAndNext(false)) Redraw();
///
/// The first time is at once.
class FramerateTimingWatch {
public:
    explicit FramerateTimingWatch(float fps);

    void SetFPS(float fps) { interval = 1 / fps; }
    float GetFPS() const { return 1 / interval; }
    /// The next call of IsTimingAndNext answers true.
    void SetForceTiming() { forceTiming = true; }

    bool IsTiming() const;
    /// Begins the next interval: now, or at the moment when the last one should have ended, so that late
    /// frames do not slow down the rest.
    void Next(bool zeroStart);
    bool IsTimingAndNext(bool zeroStart) {
        bool isTiming = IsTiming();
        if (isTiming) Next(zeroStart);
        return isTiming;
    }

private:
    double Elapsed() const;

    double interval = 0;  // In seconds, like all that follows.
    double start;
    double offset = 0;  // What was left over from the interval before.
    bool forceTiming = true;
};

}  // namespace Zelk
