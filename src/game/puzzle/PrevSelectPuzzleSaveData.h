#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/SerializableDictionary.h"

/// What the player has chosen last on his way to a puzzle: a group of kits, the difficulty in each group, and
/// the puzzle at each of these.
class PrevSelectPuzzleSaveData final : public Zelk::SerializableSingleton<PrevSelectPuzzleSaveData> {
public:
    static const Engine::Type<PrevSelectPuzzleSaveData> type;

    // 0 when there was no choice yet.
    int GetSceneId() const { return currentScene; }
    int GetDifficult() const;
    int GetPuzzleId() const;

    void SetSceneId(int scene) { SetValue(currentScene, scene); }
    void SetDifficult(int scene, int difficulty);
    void SetPuzzleId(int scene, int difficulty, int puzzle);

private:
    struct Entry {
        static const Engine::Type<Entry> type;
        std::int32_t currentDificult = 0;
        Zelk::SerializableDictionary<std::int32_t, std::int32_t> values;  // Puzzles by difficulty.
    };

    Zelk::SaveDataManager::Importance Importance() const override {
        return Zelk::SaveDataManager::Importance::Low;
    }
    Entry& RequireEntry(int scene);

    // Saved.
    std::int32_t currentScene = 0;
    Zelk::SerializableDictionary<std::int32_t, Entry> values;
};
