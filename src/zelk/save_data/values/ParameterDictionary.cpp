#include "zelk/save_data/values/ParameterDictionary.h"

#include "engine/base/Errors.h"

namespace Zelk {

const Type<ParameterDictionary> ParameterDictionary::type{"Zelk::ParameterDictionary",
                                                          {{"values", &ParameterDictionary::values}}};

void IParameterDictionary::ThrowNoObject() {
    throw ArgumentNullError("IParameterDictionary::Set: there is no object.");
}

bool ParameterDictionary::ContainsKey(const std::string& key) const {
    return notSerializeDict.contains(key) || values.ContainsKey(key);
}

void ParameterDictionary::CopyFrom(const ParameterDictionary* pd) {
    if (!pd || pd == this) return;
    for (const auto& [key, value] : pd->values) values.Add(key, value);
    for (const auto& [key, value] : pd->notSerializeDict) notSerializeDict.insert_or_assign(key, value);
}

void ParameterDictionary::RemoveFrom(const ParameterDictionary* pd) {
    if (!pd) return;
    for (const std::string& key : pd->values.Keys()) values.Remove(key);
    for (const auto& [key, value] : std::map(pd->notSerializeDict)) notSerializeDict.erase(key);
}

void ParameterDictionary::Remove(const std::string& key) {
    auto removed = notSerializeDict.extract(key);  // The key may be its own.
    values.Remove(key);
}

const AnyValue& ParameterDictionary::Find(const std::string& key) const {
    static const AnyValue none;
    if (auto found = notSerializeDict.find(key); found != notSerializeDict.end()) return found->second;
    const AnyValue* value = values.TryFind(key);
    return value ? *value : none;
}

void ParameterDictionary::Store(const std::string& key, AnyValue value, bool persistent) {
    std::string kept = key;  // It may be that of the entry that goes.
    Remove(kept);
    if (persistent)
        values.Add(kept, std::move(value));
    else
        notSerializeDict.emplace(std::move(kept), std::move(value));
}

std::shared_ptr<void> ParameterDictionary::FindTyped(std::type_index key) const {
    auto found = typeDict.find(key);
    return found == typeDict.end() ? nullptr : found->second;
}

void ParameterDictionary::StoreTyped(std::type_index key, std::shared_ptr<void> val) {
    typeDict[key] = std::move(val);
}

}  // namespace Zelk
