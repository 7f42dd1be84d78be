/*
 * Holds string-keyed values in two separate tables, one that is saved and one that lasts for this
 * run, next to a table of shared objects found by their C++ type.
 */
#pragma once

#include <map>

#include "zelk/save_data/values/IParameterDictionary.h"
#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

class ParameterDictionary final : public IParameterDictionary {
public:
    static const Type<ParameterDictionary> type;
    using StringAnyValueDictionary = SerializableDictionary<std::string, AnyValue>;

    const StringAnyValueDictionary& PersistentData() const { return values; }
    const std::map<std::string, AnyValue>& NotPersistentData() const { return notSerializeDict; }
    // Looks at the saved table alone: with none saved and three for this run it is true, while
    // IsEmpty is false.
    bool IsEmptyPersistent() const { return values.Count() == 0; }

    // Counts the two string-keyed tables; objects held in typeDict make no difference.
    bool IsEmpty() const override { return IsEmptyPersistent() && notSerializeDict.empty(); }
    bool ContainsKey(const std::string& key) const override;
    void CopyFrom(const ParameterDictionary* pd) override;
    void RemoveFrom(const ParameterDictionary* pd) override;
    void Remove(const std::string& key) override;

private:
    friend class GlobalParameterManager;
    const AnyValue& Find(const std::string& key) const override;
    void Store(const std::string& key, AnyValue value, bool persistent) override;
    std::shared_ptr<void> FindTyped(std::type_index key) const override;
    void StoreTyped(std::type_index key, std::shared_ptr<void> val) override;

    // Saved.
    StringAnyValueDictionary values;

    // This run only. These hide persistent ones of the same key.
    std::map<std::string, AnyValue> notSerializeDict;
    // One object at most per type. A shared_ptr<void> still destroys its object as the type it was
    // created with.
    std::map<std::type_index, std::shared_ptr<void>> typeDict;
};

}  // namespace Zelk
