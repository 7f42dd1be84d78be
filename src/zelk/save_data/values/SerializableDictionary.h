#pragma once

#include "zelk/save_data/values/SerializablePair.h"
#include "zelk/save_data/values/detail/SharedList.h"

namespace Zelk {

/// Older files have the pairs as two lists: moves them to where they stand now.
template <class K, class V, class Pair>
void ConvertOldPairs(std::vector<K>& keys, std::vector<V>& values, std::vector<Pair>& data) {
    if (values.empty()) return;
    data.clear();
    for (std::size_t i = 0; i < std::min(keys.size(), values.size()); i++)
        data.push_back({keys[i], values[i]});
    keys.clear();
    values.clear();
}

/// A number, flag or pointer that a class can stand on.
template <class V>
struct PlainValue {
    PlainValue(V value) : value(value) {}
    operator V() const { return value; }
    V value;
};
/// A base that is used like the value.
template <class V>
using ValueOrBase = std::conditional_t<std::is_class_v<V> && !std::is_final_v<V>, V, PlainValue<V>>;

/// A table that records, components and assets can save. Keeps its order:
///
///     SerializableDictionary<std::string, int> counts;
///     counts["tram"] = counts["tram"] + 1;
///     for (const auto& [key, value] : counts) ...
///
/// Lookups take constant time. One thread at a time.
template <class K, class V>
class SerializableDictionary : public KeyedList<SerializablePair<K, V>, K> {
public:
    using Pair = SerializablePair<K, V>;
    static const Type<SerializableDictionary> type;

    SerializableDictionary() = default;
    /// The pairs of another dictionary or map.
    template <class Dictionary>
        requires(!std::derived_from<Dictionary, SerializableDictionary>)
    explicit SerializableDictionary(const Dictionary& dictionary) {
        Assign(dictionary);
    }

    std::vector<K> Keys() const;
    std::vector<V> Values() const;

    /// Null when the key is missing. To be changed in place; good until the next change of the dictionary.
    V* TryFind(const K& key) {
        int index = this->FindIndex(key);
        return index < 0 ? nullptr : &(*this->list)[std::size_t(index)].value;
    }
    const V* TryFind(const K& key) const { return const_cast<SerializableDictionary*>(this)->TryFind(key); }
    bool TryGetValue(const K& key, V& value) const {
        const V* found = TryFind(key);
        value = found ? *found : V();
        return found;
    }
    V Get(const K& key, V defaultValue = {}) const {
        const V* found = TryFind(key);
        return found ? *found : std::move(defaultValue);
    }
    V Get2(const K& key, const K& secondaryKey, V defaultValue) const {
        return Get(this->ContainsKey(key) ? key : secondaryKey, std::move(defaultValue));
    }
    /// What `dictionary[key]` gives: the value, or the default when the key is missing, which adds nothing.
    /// Assigning to it adds or replaces the value in the dictionary. Every other change would be lost and
    /// does not compile; TryFind gives a value to change in place.
    class Entry : public ValueOrBase<V> {
    public:
        Entry(SerializableDictionary& dictionary, K key)
            : ValueOrBase<V>(dictionary.Get(key)), dictionary(dictionary), key(std::move(key)) {}
        Entry(const Entry&) = delete;
        V operator=(V value) const&& {
            dictionary.Add(key, value);
            return value;
        }
        V operator=(const Entry& other) const&& { return std::move(*this) = V(other); }

    private:
        SerializableDictionary& dictionary;
        const K key;
    };
    const Entry operator[](K key) & { return {*this, std::move(key)}; }
    V operator[](const K& key) const& { return Get(key); }
    const K& GetKeyAt(int index) const { return At(index).key; }
    const V& GetValueAt(int index) const { return At(index).value; }

    /// A key that is there gets the new value and keeps its place.
    void Add(const K& key, V value) {
        if (V* present = TryFind(key))
            *present = std::move(value);
        else
            this->Append({key, std::move(value)});
    }
    void AddOrReplace(const K& key, V value) { Add(key, std::move(value)); }
    /// All pairs of another dictionary or map, in place of the present ones.
    template <class Dictionary>
    void Assign(const Dictionary& dictionary) {
        std::vector<Pair> pairs;
        for (const auto& [key, value] : dictionary) pairs.push_back({key, value});
        this->list = SharedList<Pair>(std::move(pairs));
        this->cache.reset();
    }

private:
    const Pair& At(int index) const {
        this->RequireIndex(index);
        return (*this->list)[std::size_t(index)];
    }
    void OnAfterLoad() {
        this->cache.reset();
        ConvertOldPairs(keys, values, *this->list);
    }

    // Saved, but empty in all newer files.
    std::vector<K> keys;
    std::vector<V> values;
};

/// The same with values of several classes, each saved with its class. V describes itself and has virtual
/// functions.
template <class K, class V>
using SerializableDictionary2 = SerializableDictionary<K, std::shared_ptr<V>>;

using StringDictionary = SerializableDictionary<std::string, std::string>;
using StringObjectDictionary = SerializableDictionary<std::string, Ref<Object>>;
using StringGameObjectDictionary = SerializableDictionary<std::string, Ref<SceneObject>>;

template <class K, class V>
std::vector<K> SerializableDictionary<K, V>::Keys() const {
    std::vector<K> all;
    for (const Pair& pair : *this->list) all.push_back(pair.key);
    return all;
}

template <class K, class V>
std::vector<V> SerializableDictionary<K, V>::Values() const {
    std::vector<V> all;
    for (const Pair& pair : *this->list) all.push_back(pair.value);
    return all;
}

template <class K, class V>
const Type<SerializableDictionary<K, V>> SerializableDictionary<K, V>::type{
    "Zelk::SerializableDictionary",
    {{"keys", &SerializableDictionary::keys},
     {"values", &SerializableDictionary::values},
     {"data", &SerializableDictionary::list}},
    {.afterLoad = &SerializableDictionary::OnAfterLoad}};

}  // namespace Zelk

namespace Engine {

/// In saved records as above; everywhere else the keys are the names: `{Bakery: 3, Toys: 5}`.
template <class K, class V>
struct ValueRules<Zelk::SerializableDictionary<K, V>> {
    using Dictionary = Zelk::SerializableDictionary<K, V>;

    static void Read(Dictionary& value, const Data& data, ReadContext& context) {
        if (context.isSavedRecord) return ReadMembers(Dictionary::type, &value, data, context);
        if (!data.IsNone() && !data.IsMap()) data.Fail("names with their values are wanted here");
        Dictionary entries;
        for (const Data& entry : data.Items()) {
            Data name = Data::Text(entry.Name());
            name.SetPlace(entry, entry.Line());
            K key{};
            V item{};
            ValueRules<K>::Read(key, name, context);
            ValueRules<V>::Read(item, entry, context);
            entries.Add(key, std::move(item));
        }
        value = std::move(entries);
    }
    static Data Write(const Dictionary& value, WriteContext& context) {
        if (context.isSavedRecord) return WriteMembers(Dictionary::type, &value, context);
        Data entries = Data::Map();
        for (const auto& [key, item] : value)
            entries.Add(ValueRules<K>::Write(key, context).AsText(), ValueRules<V>::Write(item, context));
        return entries;
    }
    static void Copy(Dictionary& to, const Dictionary& from, const ReferenceMap& references) {
        CopyMembers(Dictionary::type, &to, &from, references);
    }
    static const TypeInfo* Described() { return &Dictionary::type; }
};

}  // namespace Engine
