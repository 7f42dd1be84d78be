#pragma once

#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "engine/base/Function.h"

namespace Zelk {

/// Functions that are told of an event, on the thread on which it happens. They can be added and removed on
/// any thread, also from inside a call.
template <class... Arguments>
class HandlerList {
public:
    using Handler = Engine::Function<void(Arguments...)>;

    /// Returns the number that Remove takes.
    int Add(Handler handler) {
        std::lock_guard guard(lock);
        Change([&](auto& list) { list.emplace_back(++lastId, std::move(handler)); });
        return lastId;
    }
    void Remove(int id) {
        std::lock_guard guard(lock);
        Change(
            [&](auto& list) { std::erase_if(list, [&](const auto& entry) { return entry.first == id; }); });
    }
    void Call(Arguments... arguments) const {
        for (const auto& [id, handler] : *Present()) handler(arguments...);
    }

private:
    using List = std::vector<std::pair<int, Handler>>;

    std::shared_ptr<const List> Present() const {
        std::lock_guard guard(lock);
        return handlers;
    }
    template <class Changing>
    void Change(Changing change) {
        auto changed = std::make_shared<List>(*handlers);
        change(*changed);
        handlers = std::move(changed);
    }

    mutable std::mutex lock;
    std::shared_ptr<const List> handlers = std::make_shared<List>();
    int lastId = 0;
};

}  // namespace Zelk
