#pragma once

#include "zelk/core/pools/StopwatchPool.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// How long the player has played in all, in seconds of real time. Time in the background does not count.
class PlayingTimeSaveData final : public SerializableSingleton<PlayingTimeSaveData> {
public:
    static const Type<PlayingTimeSaveData> type;

    double PlayingTime() const { return earlierTime + stopwatch.Elapsed(); }
    /// The playing time now, and again whenever 20 minutes more have been played.
    Observable<double> OnTime() const { return subjectHour; }

private:
    SaveDataManager::Importance Importance() const override { return SaveDataManager::Importance::Low; }
    int HistoryMaxSize() const override { return 16384; }
    void ValidateData() override { earlierTime = playingTime; }
    void StartData() override;
    void RestartData() override;
    SaveRawData ToData() override;
    void Update();
    void OnPause(bool isPaused);

    // Saved.
    double playingTime = 0;
    double prevPlayingTime_ = 0;  // When OnTime has told something.

    // This run only.
    double earlierTime = 0;
    Stopwatch stopwatch;
    ObservableValue<double> subjectHour;
};

}  // namespace Zelk
