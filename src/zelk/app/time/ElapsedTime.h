#pragma once

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// How long ago something began, by any clock, kept when it is saved. In seconds. It begins when the clock is
/// at 0, until it is reset.
///
///     ElapsedPlayingTime sinceHint;
///     if (sinceHint.IsOverTimeSpan(600)) ShowHint(), sinceHint.Reset();
class ElapsedTime {
public:
    static const Type<ElapsedTime> type;

    /// Without a clock, which stands at the moment when it was saved.
    ElapsedTime() = default;
    explicit ElapsedTime(double (*clock)()) : getter(clock) {}

    void Reset() { startTime = Now(); }
    double Elapsed() const { return Now() - startTime; }
    bool IsOverTimeSpan(double span) const { return Elapsed() > span; }
    double RemainingTime(double span) const { return span - Elapsed(); }
    /// As if it had begun so much later.
    void AddTimeSpan(double span) { startTime += span; }

private:
    double Now() const { return getter ? getter() : nowTime; }
    void OnBeforeSave() { nowTime = Now(); }

    // Saved.
    double startTime = 0;
    double nowTime = 0;

    // This run only.
    double (*getter)() = nullptr;
};

/// By the date.
class ElapsedDateTime final : public ElapsedTime {
public:
    static const Type<ElapsedDateTime> type;
    ElapsedDateTime();
};

/// By the time that the player has played in all.
class ElapsedPlayingTime final : public ElapsedTime {
public:
    static const Type<ElapsedPlayingTime> type;
    ElapsedPlayingTime();
};

}  // namespace Zelk
