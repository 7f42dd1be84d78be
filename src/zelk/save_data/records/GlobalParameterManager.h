/*
 * Makes one saved record usable as a parameter dictionary. Reading goes straight to the dictionary
 * inside, while the methods that change something are defined in the source file, because they may
 * also have to mark the record for saving.
 */
#pragma once

#include "zelk/save_data/records/SerializableSingleton.h"
#include "zelk/save_data/values/ParameterDictionary.h"

namespace Zelk {

/// The parameters of the whole program. Persistent ones are saved.
class GlobalParameterManager final : public SerializableSingleton<GlobalParameterManager>,
                                     public IParameterDictionary {
public:
    static const Type<GlobalParameterManager> type;

    bool IsEmpty() const override { return values.IsEmpty(); }
    bool ContainsKey(const std::string& key) const override { return values.ContainsKey(key); }
    void CopyFrom(const ParameterDictionary* pd) override;
    void RemoveFrom(const ParameterDictionary* pd) override;
    void Remove(const std::string& key) override;

private:
    // Private here, so callers reach it through IParameterDictionary. The same holds for the other
    // three below.
    const AnyValue& Find(const std::string& key) const override { return values.Find(key); }
    void Store(const std::string& key, AnyValue value, bool persistent) override;
    std::shared_ptr<void> FindTyped(std::type_index key) const override { return values.FindTyped(key); }
    void StoreTyped(std::type_index key, std::shared_ptr<void> val) override;

    // Saved.
    ParameterDictionary values;
};

}  // namespace Zelk
