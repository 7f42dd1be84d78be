#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

/// The layout that the player has entered last: the choice of layouts begins there.
class PrevSelectLayoutSaveData final : public Zelk::SerializableSingleton<PrevSelectLayoutSaveData> {
public:
    static const Engine::Type<PrevSelectLayoutSaveData> type;

    /// Of MLayoutBase; 0 for none.
    std::int32_t GetLayoutId() const { return currentLayout; }
    void SetLayoutId(std::int32_t id) { SetValue(currentLayout, id); }

private:
    Zelk::SaveDataManager::Importance Importance() const override {
        return Zelk::SaveDataManager::Importance::Low;
    }

    std::int32_t currentLayout = 0;  // Saved.
};
