#pragma once

#include <array>
#include <optional>
#include <utility>

#include "engine/base/Errors.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// How many things of one kind a pool keeps, and how they are emptied.
template <class Item>
struct PoolCorePolicy {
    static constexpr int Limit = 4;
    static void Pause(Item& item) { item.clear(); }
};

/// Lends out small things that would otherwise be made and freed all the time. They come empty, with the room
/// that they once needed, and go back at the end of the scope:
///
///     auto corners = ListPool<Vector3>::Rent();
///     AddCorners(*corners);
///     for (Vector3 corner : corners) bounds.Encapsulate(corner);
///
/// Main thread only.
template <class Item>
class PoolCore {
    using Policy = PoolCorePolicy<Item>;

public:
    /// Owns what was lent; empty once that was given back or taken out.
    class Handle {
    public:
        Handle(Handle&& other) noexcept : value(std::exchange(other.value, std::nullopt)) {}
        Handle& operator=(Handle&& other) noexcept {
            std::swap(value, other.value);
            return *this;
        }
        ~Handle() { Dispose(); }

        Item& Value() {
            if (!value) throw InvalidOperationError("value is null");
            return *value;
        }
        const Item& Value() const { return const_cast<Handle*>(this)->Value(); }
        Item& operator*() { return Value(); }
        const Item& operator*() const { return Value(); }
        Item* operator->() { return &Value(); }
        const Item* operator->() const { return &Value(); }
        explicit operator bool() const { return value.has_value(); }

        auto begin() { return Value().begin(); }
        auto end() { return Value().end(); }
        auto begin() const { return Value().begin(); }
        auto end() const { return Value().end(); }
        decltype(auto) operator[](std::size_t index) { return Value()[index]; }
        decltype(auto) operator[](std::size_t index) const { return Value()[index]; }

        void Dispose() {
            if (value) Return(*std::exchange(value, std::nullopt));
        }
        /// Takes the thing out, for a caller who keeps it: it never comes back to the pool.
        Item ToList() {
            Item item = std::move(Value());
            value.reset();
            return item;
        }

    private:
        friend class PoolCore;
        explicit Handle(Item item) : value(std::move(item)) {}
        std::optional<Item> value;
    };

    static Handle Rent() { return Handle(count > 0 ? std::move(stack[std::size_t(--count)]) : Item()); }

private:
    static void Return(Item item) {
        // First of all: what is thrown away may itself use the pool.
        Policy::Pause(item);
        if (count < Policy::Limit) stack[std::size_t(count++)] = std::move(item);
    }

    static inline std::array<Item, Policy::Limit> stack;
    static inline int count = 0;
};

}  // namespace Zelk
