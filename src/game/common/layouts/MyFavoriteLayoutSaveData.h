#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"

/// The layout that the home screen shows.
class MyFavoriteLayoutSaveData final : public Zelk::SerializableSingleton<MyFavoriteLayoutSaveData> {
public:
    static const Engine::Type<MyFavoriteLayoutSaveData> type;

    /// Of MLayoutBase. The first one that the game offers until the player has chosen, or when his choice is
    /// no longer there.
    std::int32_t Id();
    void SetId(std::int32_t newId) { SetValue(id, newId); }

private:
    std::int32_t id = 0;  // Saved. 0 means none.
};
