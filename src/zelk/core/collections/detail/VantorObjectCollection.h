#pragma once

#include <algorithm>
#include <deque>
#include <unordered_map>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Finds the place of each object in the list. An object has one entry.
template <class K>
class VantorObjectMap {
public:
    static constexpr bool isUnique = true;
    int FindIndex(const auto& /*entries*/, const Ref<K>& key) const {
        auto found = indices.find(key);
        return found == indices.end() ? -1 : found->second;
    }
    void Set(const Ref<K>& key, int index) { indices[key] = index; }
    void Remove(const Ref<K>& key) { indices.erase(key); }

private:
    std::unordered_map<Ref<K>, int> indices;
};

/// The same for lists in which an object may have several entries: finds the first.
template <class K>
class VantorObjectSearch {
public:
    static constexpr bool isUnique = false;
    int FindIndex(const auto& entries, const Ref<K>& key) const {
        auto found = std::ranges::find(entries, key);
        return found == entries.end() ? -1 : int(found - entries.begin());
    }
    void Set(const Ref<K>&, int) {}
    void Remove(const Ref<K>&) {}
};

/// Entries that each belong to an engine object: a plain list, and what finds them there. A loop meets only
/// objects that exist, and drops the others on its way. What is added during a loop is not visited by it, and
/// moves no entry; a loop that removes something must end there.
template <class Entry, class K, template <class> class Finder = VantorObjectMap>
class VantorObjectCollection {
public:
    /// Also counts destroyed objects that no loop has met yet.
    int Count() const { return int(entries.size()); }
    /// -1 when it is not there.
    int FindIndex(const Ref<K>& key) const { return finder.FindIndex(entries, key); }
    bool ContainsKey(const Ref<K>& key) const { return FindIndex(key) >= 0; }

    /// The last entry takes the free place.
    bool Remove(const Ref<K>& key) {
        int index = FindIndex(key);
        if (index >= 0) RemoveAtFast(index);
        return index >= 0;
    }
    /// The same by its place. Gives the new number of entries.
    int RemoveAtFast(int index) {
        Drop(index, Count() - 1);
        return Count();
    }
    /// Keeps the order of the others.
    bool RemoveStable(const Ref<K>& key) {
        int index = FindIndex(key);
        if (index >= 0) RemoveAt(index);
        return index >= 0;
    }
    void RemoveAt(int index) {
        finder.Remove(KeyOf(At(index)));
        entries.erase(entries.begin() + index);
        FindAgain(index);
    }
    /// Sorts by a function that tells whether one entry comes before another; it is called only for objects
    /// that exist.
    template <class IsBefore>
    void Sort(IsBefore isBefore) {
        for ([[maybe_unused]] const Entry& entry : *this) continue;
        std::ranges::sort(entries, isBefore);
        FindAgain(0);
    }
    /// Two places, as FindIndex tells them.
    void Swap(int i, int k) {
        std::swap(At(i), At(k));
        finder.Set(KeyOf(At(i)), i);
        finder.Set(KeyOf(At(k)), k);
    }
    void Clear() {
        entries.clear();
        finder = {};
    }

    // For files and copies.
    std::vector<Entry> Entries() const { return {entries.begin(), entries.end()}; }
    /// Leaves out what belongs to no object. Where an object has one entry, its last one counts.
    void SetEntries(std::vector<Entry> newEntries) {
        Clear();
        for (Entry& entry : newEntries) {
            if (!KeyOf(entry)) continue;
            if (Entry* earlier = Finder<K>::isUnique ? TryFind(KeyOf(entry)) : nullptr)
                *earlier = std::move(entry);
            else
                Append(std::move(entry));
        }
    }

    class Iterator {
    public:
        /// A reference to an object is a copy, since another loop may drop entries meanwhile.
        std::conditional_t<std::is_same_v<Entry, Ref<K>>, Entry, Entry&> operator*() const {
            return collection->entries[std::size_t(index)];
        }
        Iterator& operator++() {
            index++;
            DropDestroyed();
            return *this;
        }
        bool operator==(std::nullptr_t) const { return index >= end; }

    private:
        friend class VantorObjectCollection;
        explicit Iterator(const VantorObjectCollection* collection)
            : collection(collection), end(collection->Count()) {
            DropDestroyed();
        }
        void DropDestroyed() {
            end = std::min(end, collection->Count());
            while (index < end && KeyOf(**this) == nullptr) collection->Drop(index, --end);
        }

        const VantorObjectCollection* collection;
        int index = 0;
        int end;
    };
    Iterator begin() const { return Iterator(this); }
    std::nullptr_t end() const { return nullptr; }

protected:
    Entry& At(int index) const {
        if (index < 0 || index >= Count())
            throw IndexOutOfRangeError("A collection of engine objects has no such entry.");
        return entries[std::size_t(index)];
    }
    /// Null when it is not there.
    Entry* TryFind(const Ref<K>& key) const {
        int index = FindIndex(key);
        return index < 0 ? nullptr : &entries[std::size_t(index)];
    }
    Entry& Append(Entry entry) {
        if (KeyOf(entry).Id() == 0) throw ArgumentNullError("A collection of engine objects takes no none.");
        finder.Set(KeyOf(entry), Count());
        return entries.emplace_back(std::move(entry));
    }

    // A constant collection forgets destroyed objects, too.
    mutable std::deque<Entry> entries;

private:
    static const Ref<K>& KeyOf(const Entry& entry) {
        if constexpr (std::is_same_v<Entry, Ref<K>>)
            return entry;
        else
            return entry.key;
    }
    /// The entry at `last` takes the free place, and the last of all takes that one's.
    void Drop(int index, int last) const {
        finder.Remove(KeyOf(At(index)));
        for (int next : {last, Count() - 1}) {
            if (next == index) continue;
            At(index) = std::move(At(next));
            finder.Set(KeyOf(At(index)), index);
            index = next;
        }
        entries.pop_back();
    }
    void FindAgain(int first) {
        for (int i = first; i < Count(); i++) finder.Set(KeyOf(At(i)), i);
    }

    mutable Finder<K> finder;
};

}  // namespace Zelk

/// Components can save them: `{"lamps", &Street::lamps}`. In files they are plain lists.
template <class T>
    requires requires(T& collection) { collection.SetEntries(collection.Entries()); }
struct Engine::ValueRules<T> {
    using Entries = std::decay_t<decltype(std::declval<T>().Entries())>;

    static void Read(T& value, const Data& data, ReadContext& context) {
        Entries entries;
        ValueRules<Entries>::Read(entries, data, context);
        value.SetEntries(std::move(entries));
    }
    static Data Write(const T& value, WriteContext& context) {
        return ValueRules<Entries>::Write(value.Entries(), context);
    }
    static void Copy(T& to, const T& from, const ReferenceMap& references) {
        Entries entries;
        ValueRules<Entries>::Copy(entries, from.Entries(), references);
        to.SetEntries(std::move(entries));
    }
};
