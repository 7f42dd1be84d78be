#pragma once

#include "engine/base/Time.h"
#include "zelk/core/pools/PoolCore.h"

namespace Zelk {

/// Real time while it runs, in seconds.
class Stopwatch {
public:
    void Start() {
        if (!isRunning) start = Clock::Current().Seconds();
        isRunning = true;
    }
    void Stop() {
        earlier = Elapsed();
        isRunning = false;
    }
    double Elapsed() const { return earlier + (isRunning ? Clock::Current().Seconds() - start : 0); }
    bool IsOverTimeSpan(double seconds) const { return Elapsed() > seconds; }

private:
    bool isRunning = false;
    double start = 0;
    double earlier = 0;  // Of the runs before.
};

template <>
struct PoolCorePolicy<Stopwatch> {
    static constexpr int Limit = 4;
    static void Pause(Stopwatch& watch) { watch = {}; }
};

/// For measuring how long something takes. They come stopped, at zero.
using StopwatchPool = PoolCore<Stopwatch>;

}  // namespace Zelk
