#include "zelk/app/time/FramerateTimingWatch.h"

#include <algorithm>

#include "engine/base/Time.h"

namespace Zelk {

FramerateTimingWatch::FramerateTimingWatch(float fps) : start(Engine::Clock::Current().Seconds()) {
    SetFPS(fps);
}

double FramerateTimingWatch::Elapsed() const { return Engine::Clock::Current().Seconds() - start; }

bool FramerateTimingWatch::IsTiming() const {
    // Rounded, so that an interval of whole frames ends with a frame.
    return forceTiming || float(offset + Elapsed()) >= float(interval);
}

void FramerateTimingWatch::Next(bool zeroStart) {
    offset = zeroStart ? 0 : std::clamp(offset + Elapsed() - interval, 0.0, interval);
    start = Engine::Clock::Current().Seconds();
    forceTiming = false;
}

}  // namespace Zelk
