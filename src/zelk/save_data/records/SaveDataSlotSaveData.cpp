/*
 * Keeps the slots of each namespace and the one in use in a single dictionary, from which
 * SaveDataManager learns which box to open. Methods that alter it call SetDirty, so that the
 * change gets saved.
 */
#include "zelk/save_data/records/SaveDataSlotSaveData.h"

#include <algorithm>

namespace Zelk::Core {

const Type<SaveDataSlotSaveData::Item> SaveDataSlotSaveData::Item::type{
    "Zelk::Core::SaveDataSlotSaveData.Item", {{"slots", &Item::slots}, {"currentSlot", &Item::currentSlot}}};
const Type<SaveDataSlotSaveData> SaveDataSlotSaveData::type{
    "Zelk::Core::SaveDataSlotSaveData", SavedRecord::type, {{"dict", &SaveDataSlotSaveData::dict}}};

// A namespace with only the empty slot that changes to "2" then lists both, with "2" in use.
// Changing back adds nothing.
void SaveDataSlotSaveData::ChangeCurrentSlot(const std::string& nameSpace, const std::string& slot) {
    Item item = dict[nameSpace];
    if (std::ranges::find(item.slots, slot) == item.slots.end()) item.slots.push_back(slot);
    item.currentSlot = slot;
    dict.Add(nameSpace, std::move(item));
    SetDirty();
}

void SaveDataSlotSaveData::DeleteSlot(const std::string& nameSpace, const std::string& slot) {
    Item* item = dict.TryFind(nameSpace);
    if (!item) return;
    if (auto found = std::ranges::find(item->slots, slot); found != item->slots.end())
        item->slots.erase(found);
    SetDirty();
}

// An existing entry is left alone, as a fresh one would lose its slots.
void SaveDataSlotSaveData::RegisterFileBox(const std::string& nameSpace) {
    if (dict.ContainsKey(nameSpace)) return;
    dict.Add(nameSpace, {});
    SetDirty();
}

}  // namespace Zelk::Core
