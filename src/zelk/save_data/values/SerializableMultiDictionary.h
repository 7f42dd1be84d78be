#pragma once

#include "zelk/save_data/values/SerializableDictionary.h"

namespace Zelk {

/// A table with any number of values under one key, in the order in which they came. It only grows. One
/// thread at a time.
template <class K, class V>
class SerializableMultiDictionary {
public:
    using Pair = SerializablePair<K, V>;
    using Enumerator = typename SharedList<Pair>::Enumerator;
    static const Type<SerializableMultiDictionary> type;

    int Count() const { return int(data->size()); }
    void Add(const K& key, V value) {
        Cache()[key].push_back(Count());
        data->push_back({key, std::move(value)});
    }
    void Clear() {
        data->clear();
        cache.emplace();
    }
    bool ContainsKey(const K& key) const { return FindIndex(key) != nullptr; }
    /// The places of the key's pairs, ascending; null when it has no pairs. Good until the next change.
    const std::vector<int>* FindIndex(const K& key) const {
        auto found = Cache().find(key);
        return found == Cache().end() ? nullptr : &found->second;
    }
    /// All values of a key.
    std::vector<V> Find(const K& key) const {
        std::vector<V> values;
        if (const std::vector<int>* indices = FindIndex(key))
            for (int index : *indices) values.push_back((*data)[std::size_t(index)].value);
        return values;
    }

    Enumerator GetEnumerator() const { return Enumerator(data); }
    Enumerator begin() const { return ++GetEnumerator(); }
    std::default_sentinel_t end() const { return {}; }

private:
    using Positions = std::unordered_map<K, std::vector<int>>;

    Positions& Cache() const {
        if (!cache) {
            cache.emplace();
            for (int i = 0; i < Count(); i++) (*cache)[(*data)[std::size_t(i)].key].push_back(i);
        }
        return *cache;
    }
    void OnAfterLoad() {
        cache.reset();
        ConvertOldPairs(keys, values, *data);
    }

    // Saved; the first two are empty in all newer files.
    std::vector<K> keys;
    std::vector<V> values;
    SharedList<Pair> data;

    mutable std::optional<Positions> cache;
};

template <class K, class V>
const Type<SerializableMultiDictionary<K, V>> SerializableMultiDictionary<K, V>::type{
    "Zelk::SerializableMultiDictionary",
    {{"keys", &SerializableMultiDictionary::keys},
     {"values", &SerializableMultiDictionary::values},
     {"data", &SerializableMultiDictionary::data}},
    {.afterLoad = &SerializableMultiDictionary::OnAfterLoad}};

}  // namespace Zelk
