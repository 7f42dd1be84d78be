/*
 * Passes changes on to the dictionary and marks the record for saving when the persistent part may
 * have changed.
 */
#include "zelk/save_data/records/GlobalParameterManager.h"

namespace Zelk {

const Type<GlobalParameterManager> GlobalParameterManager::type{
    "Zelk::GlobalParameterManager", SavedRecord::type, {{"values", &GlobalParameterManager::values}}};

void GlobalParameterManager::CopyFrom(const ParameterDictionary* pd) {
    values.CopyFrom(pd);
    // Without persistent parameters in the source, nothing that is saved has changed.
    if (pd && !pd->IsEmptyPersistent()) SetDirty();
}

void GlobalParameterManager::RemoveFrom(const ParameterDictionary* pd) {
    values.RemoveFrom(pd);
    if (pd && !pd->IsEmptyPersistent()) SetDirty();
}

void GlobalParameterManager::Remove(const std::string& key) {
    // Must be asked before the removal, as the key is gone afterwards.
    bool wasSaved = values.PersistentData().ContainsKey(key);
    values.Remove(key);
    if (wasSaved) SetDirty();
}

void GlobalParameterManager::Store(const std::string& key, AnyValue value, bool persistent) {
    values.Store(key, std::move(value), persistent);
    if (persistent) SetDirty();
}

void GlobalParameterManager::StoreTyped(std::type_index key, std::shared_ptr<void> val) {
    values.StoreTyped(key, std::move(val));
    // Typed values come without a persistent flag, so each one marks the record.
    SetDirty();
}

}  // namespace Zelk
