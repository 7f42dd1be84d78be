#pragma once

#include <cstdint>

namespace Zelk {

/// The date and time for all that depends on the date: the player gains nothing by setting the device's clock
/// back. Main thread only.
struct DateTimeUtil {
    /// UTC, in the ticks of Clock. While the device's clock is behind this one, this one stands still. When
    /// it is more than 8 hours behind, this one goes back to 8 hours ahead of it; each time that happens
    /// again, the distance grows.
    static std::int64_t UtcNow();
    /// For tests: forgets what it has answered.
    static void Reset();
};

}  // namespace Zelk
