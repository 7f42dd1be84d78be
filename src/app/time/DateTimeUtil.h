#pragma once

#include <cstdint>

namespace Zelk {

/// A clock for what depends on the date, which nobody gains by setting the device's clock back. Main thread
/// only.
struct DateTimeUtil {
    /// UTC, in the ticks of Clock. While the device's clock is behind, it stands still; when that is hours
    /// behind, it follows, each time later.
    static std::int64_t UtcNow();
    /// For tests: forgets what it has answered.
    static void Reset();
};

}  // namespace Zelk
