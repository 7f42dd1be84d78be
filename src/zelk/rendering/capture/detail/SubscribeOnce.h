#pragma once

#include "engine/base/Log.h"
#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk::Detail {

/// Calls the function with the next value. An error in it is logged and does not reach the other subscribers.
template <class T>
Subscription SubscribeOnce(const Observable<T>& stream, Function<void(const T&)> callback) {
    return stream.First().Subscribe([callback](const T& value) {
        Log::Guard("A request for a copy of the screen", [&] { callback(value); });
    });
}

}  // namespace Zelk::Detail
