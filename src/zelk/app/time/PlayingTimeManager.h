#pragma once

#include "zelk/app/time/detail/Intervals.h"
#include "zelk/core/pools/StopwatchPool.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// How long the player has played in all, by every clock there is, and how often the game froze. In seconds.
/// Counts from when it is first asked for.
class PlayingTimeManager final : public SerializableSingleton<PlayingTimeManager> {
public:
    static const Type<PlayingTimeManager> type;

    double PlayingTime() const { return seconds.Get(); }
    double PlayingScaledTime() const { return scaledSeconds.Get(); }
    double PlayingUnscaledTime() const { return unscaledSeconds.Get(); }
    double PlayingFixedTime() const { return fixedSeconds.Get(); }
    std::int64_t PlayingFrameCount() const { return frames.Get(); }
    /// Frames that came more than 3 seconds after the one before.
    int FreezeCount() const { return freezeCount; }

    // Like the streams of TimeManager.
    Observable<double> OnIntervalSeconds(double length) const { return Detail::Intervals(seconds, length); }
    Observable<double> OnIntervalScaledSeconds(double length) const {
        return Detail::Intervals(scaledSeconds, length);
    }
    Observable<double> OnIntervalUnscaledSeconds(double length) const {
        return Detail::Intervals(unscaledSeconds, length);
    }
    Observable<double> OnIntervalFixedSeconds(double length) const {
        return Detail::Intervals(fixedSeconds, length);
    }
    Observable<std::int64_t> OnIntervalFrames(std::int64_t count) const {
        return Detail::Intervals(frames, count);
    }

private:
    class PlayingTimeManagerExecutor;

    SaveDataManager::Importance Importance() const override { return SaveDataManager::Importance::Low; }
    int HistoryMaxSize() const override { return 32768; }
    void ValidateData() override;
    void StartData() override;
    SaveRawData ToData() override;
    void Update();

    // Saved.
    double playingTime = 0;
    double playingScaledTime = 0;
    double playingUnscaledTime = 0;
    double playingFixedTime = 0;
    std::int64_t playingFrameCount = 0;
    std::int32_t freezeCount = 0;

    // This run only: the totals as they are now.
    ObservableValue<double> seconds;
    ObservableValue<double> scaledSeconds;
    ObservableValue<double> unscaledSeconds;
    ObservableValue<double> fixedSeconds;
    ObservableValue<std::int64_t> frames;
    Stopwatch sinceLastFrame;
};

}  // namespace Zelk
