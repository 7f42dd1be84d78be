/*
 * Derives the number from the time passed each time it is told, and drops its subscription at the
 * end.
 */
#include "zelk/app/time/SecondCounter.h"

#include <algorithm>

#include "zelk/app/time/TimeManager.h"

namespace Zelk {

void SecondCounter::Reset(int startTime, int endTime, bool unscaledTime) {
    sec = startTime;
    auto count = [=, this](double passed) {
        // With 2 passed, 5 to 0 has 3 left and shows 3; 0 to 5 has 3 left and shows 2.
        int left = std::max(std::abs(endTime - startTime) - int(passed), 0);
        sec = endTime < startTime ? endTime + left : endTime - left;
        changed.Inc();
        if (left > 0) return;
        endchanged.Inc();
        subscribed = {};
    };
    subscribed = TimeManager::Instance()->OnIntervalSeconds(1, unscaledTime).Skip(1).Subscribe(count);
}

}  // namespace Zelk
