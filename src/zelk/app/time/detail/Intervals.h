#pragma once

#include "engine/base/Stream.h"
#include "zelk/core/Fwd.h"

namespace Zelk::Detail {

/// Tells how much of something that grows has passed since the call, in whole intervals. The first value,
/// mostly 0, comes at once. Of several intervals that pass at once only the last is told.
template <class T>
Observable<T> Intervals(const ObservableValue<T>& total, T interval) {
    auto passed = [start = total.Get(), interval](T now) {
        return interval > 0 ? std::int64_t((now - start) / interval) : 0;
    };
    return total.Reader().Map(passed).Distinct().Map(
        [interval](std::int64_t count) { return T(count) * interval; });
}

}  // namespace Zelk::Detail
