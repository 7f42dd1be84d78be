#pragma once

#include <algorithm>

#include "engine/base/Type.h"
#include "zelk/save_data/values/detail/SharedList.h"

namespace Zelk {

/// A set that records, components and assets can save. Keeps its order. One thread at a time.
template <class K>
class SerializableHashSet : public KeyedList<K, K> {
public:
    static const Type<SerializableHashSet> type;

    static bool IsNull(const K& value) {
        if constexpr (requires { value == nullptr; })
            return value == nullptr;
        else
            return false;
    }
    bool Contains(const K& key) const { return this->ContainsKey(key); }
    /// An equal element gives its place to this one. Throws an ArgumentNullError for null.
    void Add(K value) {
        if (IsNull(value)) throw ArgumentNullError("SerializableHashSet: null cannot be an element.");
        if (int index = this->FindIndex(value); index >= 0)
            (*this->list)[std::size_t(index)] = std::move(value);
        else
            this->Append(std::move(value));
    }
    void AddOrReplace(K value) { Add(std::move(value)); }

    /// By a function that says whether its first argument comes before the second.
    template <class Comparer>
    void Sort(Comparer comp) {
        std::ranges::sort(*this->list, comp);
        this->cache.reset();
    }
    void Swap(int i, int k) {
        this->RequireIndex(i);
        this->RequireIndex(k);
        this->Cache();
        std::swap((*this->list)[std::size_t(i)], (*this->list)[std::size_t(k)]);
        this->Note(i);
        this->Note(k);
    }

private:
    void OnAfterLoad() { this->cache.reset(); }
};

/// The same with elements of several classes, each saved with its class.
template <class K>
using SerializableHashSet2 = SerializableHashSet<std::shared_ptr<K>>;

template <class K>
const Type<SerializableHashSet<K>> SerializableHashSet<K>::type{
    "Zelk::SerializableHashSet",
    {{"values", &SerializableHashSet::list}},
    {.afterLoad = &SerializableHashSet::OnAfterLoad}};

}  // namespace Zelk

namespace Engine {

/// In saved records as above; everywhere else a plain list.
template <class K>
struct ValueRules<Zelk::SerializableHashSet<K>> {
    using Set = Zelk::SerializableHashSet<K>;

    static void Read(Set& value, const Data& data, ReadContext& context) {
        if (context.isSavedRecord) return ReadMembers(Set::type, &value, data, context);
        std::vector<K> elements;
        ValueRules<std::vector<K>>::Read(elements, data, context);
        value.Clear();
        for (K& element : elements)
            if (!Set::IsNull(element)) value.Add(std::move(element));
    }
    static Data Write(const Set& value, WriteContext& context) {
        if (context.isSavedRecord) return WriteMembers(Set::type, &value, context);
        Data list = Data::List();
        for (const K& element : value) list.Add(ValueRules<K>::Write(element, context));
        return list;
    }
    static void Copy(Set& to, const Set& from, const ReferenceMap& references) {
        CopyMembers(Set::type, &to, &from, references);
    }
    static const TypeInfo* Described() { return &Set::type; }
};

}  // namespace Engine
