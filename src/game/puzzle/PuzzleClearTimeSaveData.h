#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/SerializableDictionary.h"

/// The player's best time for each puzzle. Puzzles go by their ids in MPlamoMode, times are in units of
/// 100 ns.
class PuzzleClearTimeSaveData final : public Zelk::SerializableSingleton<PuzzleClearTimeSaveData> {
public:
    static const Engine::Type<PuzzleClearTimeSaveData> type;

    /// Whole seconds, and less than 100 hours.
    static std::int64_t FromSeconds(double seconds);
    /// "01:02:03"; "--:--:--" for 0.
    static std::string ToText(std::int64_t time);

    /// The player has finished the puzzle. Remembers the time when it is the best so far.
    void UpdateTime(int id, std::int64_t time);
    void SetTime(int id, std::int64_t time);
    /// 0 when it was never finished.
    std::int64_t GetTime(int id) const { return dict.Get(id); }

private:
    void TellStatistics(int id, std::int64_t time) const;

    Zelk::SerializableDictionary<std::int32_t, std::int64_t> dict;  // Saved.
};
