#pragma once

#include <string>

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/SerializableDictionary.h"

/// Which tutorials the player has seen, by the keys of MTutorial.
class TutorialViewSaveData final : public Zelk::SerializableSingleton<TutorialViewSaveData> {
public:
    static const Engine::Type<TutorialViewSaveData> type;

    bool IsViewed(const std::string& key) const { return values.Get(key); }
    void SetViewed(const std::string& key, bool value);

private:
    Zelk::SaveDataManager::Importance Importance() const override {
        return Zelk::SaveDataManager::Importance::Low;
    }

    Zelk::SerializableDictionary<std::string, bool> values;
};
