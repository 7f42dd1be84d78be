#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk::Core {

/// Which save slots each namespace has, and which one is in use. The empty slot is always there. It is saved
/// at every change, outside of all slots.
class SaveDataSlotSaveData final : public SerializableSingleton<SaveDataSlotSaveData> {
public:
    static const Type<SaveDataSlotSaveData> type;

    std::string GetCurrentSlot(const std::string& nameSpace) const { return dict[nameSpace].currentSlot; }
    std::vector<std::string> GetSlots(const std::string& nameSpace) const { return dict[nameSpace].slots; }
    std::vector<std::string> GetNameSpaces() const { return dict.Keys(); }

    /// Adds the slot if need be.
    void ChangeCurrentSlot(const std::string& nameSpace, const std::string& slot);
    /// Only takes it off the list, even when it is in use.
    void DeleteSlot(const std::string& nameSpace, const std::string& slot);
    void RegisterFileBox(const std::string& nameSpace);

    struct Item {
        static const Type<Item> type;
        std::vector<std::string> slots{""};
        std::string currentSlot;
    };

private:
    SaveDataManager::Importance Importance() const override { return SaveDataManager::Importance::High; }

    // Saved.
    SerializableDictionary<std::string, Item> dict;  // By namespace.
};

}  // namespace Zelk::Core
