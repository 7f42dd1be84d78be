#pragma once

#include "engine/base/Stream.h"
#include "zelk/core/changes/ChangeCounter.h"

namespace Zelk {

/// Counts seconds up or down to an end, for numbers on the screen.
///
///     SecondCounter counter(5, 0, true);
///     ChangeChecker checker = counter.CreateChecker(true);
///     if (checker.IsChangedAndUpdate()) text->SetText(std::to_string(counter.Sec()));
class SecondCounter {
public:
    SecondCounter() = default;
    SecondCounter(int startTime, int endTime, bool unscaledTime) { Reset(startTime, endTime, unscaledTime); }
    SecondCounter(const SecondCounter&) = delete;

    void Reset(int startTime, int endTime, bool unscaledTime);
    int Sec() const { return sec; }

    ChangeChecker CreateChecker(bool firstChanged) const { return changed.CreateChecker(firstChanged); }
    /// Reports a change when the end is reached.
    ChangeChecker CreateEndChecker() const { return endchanged.CreateChecker(false); }

private:
    int sec = 0;
    ChangeCounter changed;
    ChangeCounter endchanged;
    Subscription subscribed;
};

}  // namespace Zelk
