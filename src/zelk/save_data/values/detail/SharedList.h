#pragma once

#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/Errors.h"
#include "engine/base/Value.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A list whose elements stay alive for loops that still run over them when the list is replaced. A copy has
/// its own elements.
template <class T>
class SharedList {
public:
    SharedList() = default;
    explicit SharedList(std::vector<T> items) : items(std::make_shared<std::vector<T>>(std::move(items))) {}
    SharedList(const SharedList& other) : SharedList(*other.items) {}
    SharedList(SharedList&& other) : items(std::exchange(other.items, std::make_shared<std::vector<T>>())) {}
    SharedList& operator=(SharedList other) {
        std::swap(items, other.items);
        return *this;
    }
    std::vector<T>& operator*() const { return *items; }
    std::vector<T>* operator->() const { return items.get(); }

    /// Walks over the elements that are there when it begins, wherever they are when their turn comes. Hands
    /// out copies, so the list may change meanwhile; after removals it may throw an IndexOutOfRangeError.
    class Enumerator {
    public:
        explicit Enumerator(const SharedList& list) : data(list.items), count(int(data->size())) {}
        bool MoveNext() { return ++i < count; }
        T Current() const {
            if (i < 0 || i >= std::min(count, int(data->size())))
                throw Engine::IndexOutOfRangeError("There is no element " + std::to_string(i) +
                                                   " in the list.");
            return (*data)[std::size_t(i)];
        }

        // `for (const auto& element : list)`
        T operator*() const { return Current(); }
        Enumerator& operator++() {
            i++;
            return *this;
        }
        bool operator==(std::default_sentinel_t) const { return i >= count; }

    private:
        std::shared_ptr<const std::vector<T>> data;
        int i = -1;
        int count;
    };

private:
    std::shared_ptr<std::vector<T>> items = std::make_shared<std::vector<T>>();
};

/// Base of lists whose elements are found by a key. Only the list is saved; the places of the keys are worked
/// out at the first search. One thread at a time.
template <class Element, class K>
class KeyedList {
public:
    using Enumerator = typename SharedList<Element>::Enumerator;

    int Count() const { return int(list->size()); }
    /// -1 when it is not there.
    int FindIndex(const K& key) const {
        auto found = Cache().find(key);
        return found == Cache().end() ? -1 : found->second;
    }
    bool ContainsKey(const K& key) const { return FindIndex(key) >= 0; }

    /// The last element takes the free place.
    void Remove(const K& key) {
        if (int index = FindIndex(key); index >= 0) RemoveAtFast(index);
    }
    /// The others keep their order.
    void RemoveStable(const K& key) {
        if (int index = FindIndex(key); index >= 0) RemoveAt(index);
    }
    /// Like Remove. Answers the new count.
    int RemoveAtFast(int index) {
        RequireIndex(index);
        Cache().erase(KeyOf((*list)[std::size_t(index)]));
        if (index < Count() - 1) (*list)[std::size_t(index)] = std::move(list->back());
        list->pop_back();
        if (index < Count()) Note(index);
        return Count();
    }
    void RemoveAt(int index) {
        RequireIndex(index);
        Cache().erase(KeyOf((*list)[std::size_t(index)]));
        list->erase(list->begin() + index);
        for (int i = index; i < Count(); i++) Note(i);
    }
    void Clear() {
        list->clear();
        cache.emplace();
    }

    /// The list may change meanwhile: what is added is not visited.
    Enumerator GetEnumerator() const { return Enumerator(list); }
    Enumerator begin() const { return ++GetEnumerator(); }
    std::default_sentinel_t end() const { return {}; }

protected:
    using Positions = std::unordered_map<K, int>;

    Positions& Cache() const {
        if (!cache) {
            cache.emplace();
            for (int i = 0; i < Count(); i++) Note(i);
        }
        return *cache;
    }
    void Note(int index) const { (*cache)[KeyOf((*list)[std::size_t(index)])] = index; }
    void Append(Element element) {
        Cache();
        list->push_back(std::move(element));
        Note(Count() - 1);
    }
    void RequireIndex(int index) const {
        if (index < 0 || index >= Count())
            throw Engine::IndexOutOfRangeError("There is no element " + std::to_string(index) +
                                               " in the list.");
    }
    static const K& KeyOf(const Element& element) {
        if constexpr (std::is_same_v<Element, K>)
            return element;
        else
            return element.key;
    }

    SharedList<Element> list;
    mutable std::optional<Positions> cache;
};

}  // namespace Zelk

namespace Engine {

template <class T>
struct ValueRules<Zelk::SharedList<T>> {
    static void Read(Zelk::SharedList<T>& value, const Data& data, ReadContext& context) {
        std::vector<T> items;
        ValueRules<std::vector<T>>::Read(items, data, context);
        value = Zelk::SharedList<T>(std::move(items));
    }
    static Data Write(const Zelk::SharedList<T>& value, WriteContext& context) {
        return ValueRules<std::vector<T>>::Write(*value, context);
    }
    static void Copy(Zelk::SharedList<T>& to, const Zelk::SharedList<T>& from,
                     const ReferenceMap& references) {
        std::vector<T> items;
        ValueRules<std::vector<T>>::Copy(items, *from, references);
        to = Zelk::SharedList<T>(std::move(items));
    }
};

}  // namespace Engine
