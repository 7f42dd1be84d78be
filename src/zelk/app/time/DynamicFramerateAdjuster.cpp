#include "zelk/app/time/DynamicFramerateAdjuster.h"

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
    float passed = float(Time::UnscaledNow() - lastTime);
    lastTime = Time::UnscaledNow();
    if (lowerList.Enabled()) {
        dynamicValue = true;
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
    waitTime -= passed;
    if (waitTime < 0) currentFramerate = std::max(currentFramerate - 60 * passed, wanted);
}

}  // namespace Zelk
