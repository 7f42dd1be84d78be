#pragma once

#include "zelk/core/collections/detail/VantorObjectCollection.h"

namespace Zelk {

template <class K, class V>
struct VantorObjectPair {
    static const Type<VantorObjectPair> type;
    Ref<K> key;
    V value{};
};

template <class K, class V>
const Type<VantorObjectPair<K, V>> VantorObjectPair<K, V>::type{
    "Zelk::VantorObjectPair", {{"k", &VantorObjectPair::key}, {"v", &VantorObjectPair::value}}};

/// Values that belong to engine objects, each of which may be destroyed at any time.
template <class K, class V>
class VantorObjectDictionary final : public VantorObjectCollection<VantorObjectPair<K, V>, K> {
public:
    /// Null when there is no such key.
    V* TryGetValue(const Ref<K>& key) const {
        auto* pair = this->TryFind(key);
        return pair ? &pair->value : nullptr;
    }
    V Get(const Ref<K>& key, V defaultValue = {}) const {
        V* value = TryGetValue(key);
        return value ? *value : std::move(defaultValue);
    }
    /// The value of the first key that is there.
    V Get2(const Ref<K>& key, const Ref<K>& secondaryKey, V defaultValue = {}) const {
        return Get(this->ContainsKey(key) ? key : secondaryKey, std::move(defaultValue));
    }
    /// Adds the default when there is no such key.
    V& Access(const Ref<K>& key, V defaultValue = {}) {
        V* value = TryGetValue(key);
        return value ? *value : this->Append({key, std::move(defaultValue)}).value;
    }
    /// In place of the value that was there.
    void Add(const Ref<K>& key, V value) { Access(key) = std::move(value); }
};

}  // namespace Zelk
