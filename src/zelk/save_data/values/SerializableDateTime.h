#pragma once

#include "engine/base/Type.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A date and time that records can save. Everywhere else a date-time is its number of ticks: steps of 100 ns
/// since the beginning of the year 1, like those of Clock.
struct SerializableDateTime {
    static const Type<SerializableDateTime> type;

    SerializableDateTime() = default;
    SerializableDateTime(std::int64_t time) : ticksValue(time) {}
    /// Throws ArgumentOutOfRangeError when it lies outside the years 1 to 9999, as only damaged data does.
    std::int64_t ToDateTime() const;
    operator std::int64_t() const { return ToDateTime(); }

    std::int64_t ticksValue = 0;
};

/// A date-time as people read it.
struct CalendarTime {
    int year, month, day, hour, minute;

    static CalendarTime FromTicks(std::int64_t ticks);
    /// Throws ArgumentOutOfRangeError when there is no such time.
    std::int64_t ToTicks() const;
    /// "2024-03-05 07:09"
    std::string ToText() const;
};

}  // namespace Zelk
