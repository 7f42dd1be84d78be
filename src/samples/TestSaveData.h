#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

namespace TestNs {

/// A sample: a record of the player's, which counts how often the game was started and has asked for it.
/// Also reads what was saved under the name that it once had.
class TestSaveData final : public Zelk::SerializableSingleton<TestSaveData> {
public:
    static const Engine::Type<TestSaveData> type;

    int Value() const { return value; }

private:
    std::vector<Zelk::SaveDataManager::Key> FormerlySaveDataNamespaceAndKeys() const override {
        return {{"", "TestSaveData2"}};
    }
    void StartData() override;

    int value = 0;
};

}  // namespace TestNs
