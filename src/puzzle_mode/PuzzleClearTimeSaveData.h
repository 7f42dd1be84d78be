#pragma once

#include "save_data/records/SerializableSingleton.h"
#include "save_data/values/SerializableDictionary.h"

/// The player's best time for each puzzle.
class PuzzleClearTimeSaveData final : public Zelk::SerializableSingleton<PuzzleClearTimeSaveData> {
public:
    static const Engine::Type<PuzzleClearTimeSaveData> type;

    // Puzzles by their ids in MPlamoMode, times in units of 100 ns.

    /// The player has finished the puzzle. Remembers the time when it is the best so far.
    void UpdateTime(int id, std::int64_t time);
    void SetTime(int id, std::int64_t time);
    /// 0 when it was never finished.
    std::int64_t GetTime(int id) const;

private:
    Zelk::SerializableDictionary<std::int32_t, std::int64_t> dict;  // Saved.
};
