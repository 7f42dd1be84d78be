#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "core/Fwd.h"
#include "engine/base/Errors.h"
#include "engine/base/Object.h"

namespace Zelk {

/// Entries that each belong to an engine object: a plain list, and a map that finds them. A loop meets only
/// objects that exist, and drops the others on its way. What is added during a loop is not visited by it; who
/// removes something during a loop must stop it.
template <class Entry, class K>
class VantorObjectCollection {
public:
    /// Also counts destroyed objects that no loop has met yet.
    int Count() const { return int(entries.size()); }
    /// -1 when it is not there.
    int FindIndex(const Ref<K>& key) const {
        auto found = indices.find(key);
        return found == indices.end() ? -1 : found->second;
    }
    bool ContainsKey(const Ref<K>& key) const { return indices.contains(key); }

    /// The last entry takes the free place.
    bool Remove(const Ref<K>& key) {
        int index = FindIndex(key);
        if (index >= 0) RemoveAtFast(index);
        return index >= 0;
    }
    /// The others stay in order.
    bool RemoveStable(const Ref<K>& key) {
        int index = FindIndex(key);
        if (index < 0) return false;
        indices.erase(key);
        entries.erase(entries.begin() + index);
        for (int i = index; i < Count(); i++) indices[KeyOf(entries[std::size_t(i)])] = i;
        return true;
    }
    void Clear() {
        entries.clear();
        indices.clear();
    }

    class Iterator {
    public:
        Entry& operator*() const { return collection->entries[std::size_t(index)]; }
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
            while (index < end && KeyOf(**this) == nullptr)
                end = std::min(end, collection->RemoveAtFast(index));
        }

        const VantorObjectCollection* collection;
        int index = 0;
        int end;
    };
    Iterator begin() const { return Iterator(this); }
    std::nullptr_t end() const { return nullptr; }

protected:
    /// None when it is not there.
    Entry* TryFind(const Ref<K>& key) const {
        int index = FindIndex(key);
        return index < 0 ? nullptr : &entries[std::size_t(index)];
    }
    Entry& Append(Entry entry) {
        if (KeyOf(entry).Id() == 0) throw ArgumentNullError("A collection of engine objects takes no none.");
        indices.emplace(KeyOf(entry), Count());
        return entries.emplace_back(std::move(entry));
    }

private:
    static const Ref<K>& KeyOf(const Entry& entry) {
        if constexpr (std::is_same_v<Entry, Ref<K>>)
            return entry;
        else
            return entry.key;
    }
    int RemoveAtFast(int index) const {
        Entry& place = entries[std::size_t(index)];
        indices.erase(KeyOf(place));
        if (&place != &entries.back()) {
            place = std::move(entries.back());
            indices[KeyOf(place)] = index;
        }
        entries.pop_back();
        return Count();
    }

    // A constant collection forgets destroyed objects, too.
    mutable std::vector<Entry> entries;
    mutable std::unordered_map<Ref<K>, int> indices;
};

}  // namespace Zelk
