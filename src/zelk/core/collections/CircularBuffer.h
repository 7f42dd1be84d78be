#pragma once

#include <algorithm>
#include <span>
#include <vector>

#include "engine/base/Errors.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A queue with room for so many items. When it is full it takes no more or, if it may overflow, forgets its
/// oldest items. Loops go from the oldest to the newest. They also visit what is put in meanwhile; each item
/// that is taken out ends them one item earlier.
template <class T>
class CircularBuffer {
public:
    explicit CircularBuffer(int capacity, bool allowOverflow = false) : allowOverflow(allowOverflow) {
        if (capacity < 0) throw ArgumentError("capacity must be greater than or equal to zero.");
        slots.resize(std::size_t(capacity));
    }

    int Capacity() const { return int(slots.size()); }
    /// Keeps all items, and throws when they have no room.
    void SetCapacity(int capacity);
    int Size() const { return size; }
    bool AllowOverflow() const { return allowOverflow; }
    void SetAllowOverflow(bool allow) { allowOverflow = allow; }

    /// Throws ArgumentOutOfRangeError when it is full and may not overflow.
    void Put(T item) {
        if (Put(std::span<const T>(&item, 1)) == 0) throw ArgumentOutOfRangeError("Buffer is full.");
    }
    /// The number of items that it has taken: all of them, unless it is full.
    [[nodiscard]] int Put(std::span<const T> items);

    /// Takes the oldest item out.
    T Get() {
        if (size == 0) throw InvalidOperationError("Buffer is empty.");
        T item = std::move(slots[SlotOf(0)]);
        Skip(1);
        return item;
    }
    /// Takes out as many as there are, and gives their number.
    int Get(std::span<T> items) {
        int count = std::min(size, int(items.size()));
        CopyTo(items.first(std::size_t(count)));
        Skip(count);
        return count;
    }
    /// As a list of exactly that length: what is missing is T's default.
    std::vector<T> Get(int count) {
        std::vector<T> items;
        items.resize(std::size_t(count));
        int there = std::min(count, size);
        std::copy_n(begin(), there, items.begin());
        Skip(there);
        return items;
    }
    /// Forgets the oldest items.
    void Skip(int count);
    /// Removes the first item that equals it. False when there is no such item.
    bool Remove(const T& item);
    void Clear() {
        Skip(size);
        head = 0;
    }

    bool Contains(const T& item) const { return std::find(begin(), end(), item) != end(); }
    /// The oldest items, as many as are asked for. They stay.
    void CopyTo(std::span<T> items) const {
        if (int(items.size()) > size)
            throw ArgumentOutOfRangeError("count cannot be greater than the buffer size.");
        std::copy_n(begin(), items.size(), items.begin());
    }
    std::vector<T> ToArray() const { return {begin(), end()}; }
    /// All the room there is, in the order of memory: the oldest item may stand anywhere.
    const std::vector<T>& GetBuffer() const { return slots; }

    class Iterator {
    public:
        using iterator_category = std::forward_iterator_tag;
        using value_type = T;
        using difference_type = std::ptrdiff_t;
        using pointer = const T*;
        using reference = typename std::vector<T>::const_reference;

        /// The end, wherever that is by then.
        Iterator() = default;
        explicit Iterator(const CircularBuffer* buffer) : buffer(buffer), head(buffer->head) {}
        reference operator*() const {
            return buffer->slots[(std::size_t(head) + std::size_t(index)) % buffer->slots.size()];
        }
        Iterator& operator++() {
            index++;
            return *this;
        }
        Iterator operator++(int) {
            Iterator before = *this;
            index++;
            return before;
        }
        bool operator==(const Iterator& other) const {
            return IsOver() || other.IsOver() ? IsOver() == other.IsOver() : index == other.index;
        }

    private:
        bool IsOver() const { return !buffer || index >= buffer->size; }

        const CircularBuffer* buffer = nullptr;
        int head = 0;  // When the loop began.
        int index = 0;
    };
    Iterator begin() const { return Iterator(this); }
    Iterator end() const { return {}; }

private:
    /// The oldest item is number 0.
    std::size_t SlotOf(int index) const { return (std::size_t(head) + std::size_t(index)) % slots.size(); }

    std::vector<T> slots;  // Empty ones hold the default.
    int head = 0;
    int size = 0;
    bool allowOverflow;
};

template <class T>
void CircularBuffer<T>::SetCapacity(int capacity) {
    if (capacity < size)
        throw ArgumentOutOfRangeError("value must be greater than or equal to the buffer size.");
    std::vector<T> items = ToArray();
    items.resize(std::size_t(capacity));
    slots = std::move(items);
    head = 0;
}

template <class T>
int CircularBuffer<T>::Put(std::span<const T> items) {
    int room = Capacity() - size;
    int count = int(items.size());
    if (!allowOverflow) count = std::min(count, room);
    for (const T& item : items.first(std::size_t(count))) {
        if (size == Capacity()) Skip(1);
        slots[SlotOf(size++)] = item;
    }
    return count;
}

template <class T>
void CircularBuffer<T>::Skip(int count) {
    if (count < 0 || count > size)
        throw ArgumentOutOfRangeError("count cannot be greater than the buffer size.");
    for (; count > 0; count--, size--) {
        slots[SlotOf(0)] = T();
        head = (head + 1) % Capacity();
    }
}

template <class T>
bool CircularBuffer<T>::Remove(const T& item) {
    auto found = std::find(begin(), end(), item);
    if (found == end()) return false;
    // The older ones move up by one.
    for (int index = int(std::distance(begin(), found)); index > 0; index--)
        slots[SlotOf(index)] = std::move(slots[SlotOf(index - 1)]);
    Skip(1);
    return true;
}

}  // namespace Zelk
