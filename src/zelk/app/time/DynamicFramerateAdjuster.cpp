#include "zelk/app/time/DynamicFramerateAdjuster.h"

#include "engine/base/Time.h"
#include "engine/input/PointerSource.h"

namespace Zelk {

/// Whatever is touched and moved has to follow at once.
static float FramerateForFingers() {
    constexpr float fastPixelsPerSecond = 100;
    float framerate = 0;
    for (const Touch& touch : PointerSource::Current().Touches()) {
        if (touch.IsOver()) continue;
        bool isFast = Length(touch.delta) > fastPixelsPerSecond * Time::UnscaledDelta();
        if (touch.phase == TouchPhase::Began || isFast) return 60;
        framerate = 30;
    }
    return framerate;
}

void DynamicFramerateAdjuster::UpdateFramerate(float most) {
    constexpr float secondsBeforeFall = 0.5f;
    float wanted = std::exchange(upperFramerate, 0.f);
    if (lowerList.Enabled()) {
        wanted = std::max({wanted, lowerList.Params(), FramerateForFingers()});
        if (upperList.Enabled()) wanted = std::max(wanted, upperList.Params());
        wanted = std::min(wanted, most);
    } else {
        wanted = most;
        currentFramerate = most;
    }
    if (wanted >= currentFramerate) {
        waitTime = secondsBeforeFall;
        currentFramerate = wanted;
        return;
    }
    waitTime -= Time::UnscaledDelta();
    if (waitTime < 0) currentFramerate = std::max(currentFramerate - 60 * Time::UnscaledDelta(), wanted);
}

}  // namespace Zelk
