/*
 * Checks tick counts and converts them to and from calendar fields, counting whole minutes from
 * the first day of year 1. Seconds and smaller parts are lost on the way to a CalendarTime.
 */
#include "zelk/save_data/values/SerializableDateTime.h"

#include <chrono>
#include <cstdio>

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

using namespace std::chrono;

constexpr std::int64_t ticksPerMinute = 600'000'000;
constexpr std::int64_t minutesPerDay = 24 * 60;
// The first tick of the year 10000, 3,652,059 days after firstDay, so it is itself out of range.
constexpr std::int64_t ticksAfter9999 = 3'155'378'976'000'000'000;
constexpr sys_days firstDay = year(1) / January / 1;

}  // namespace

const Type<SerializableDateTime> SerializableDateTime::type{
    "Zelk::SerializableDateTime", {{"ticksValue", &SerializableDateTime::ticksValue}}};

std::int64_t SerializableDateTime::ToDateTime() const {
    if (ticksValue < 0 || ticksValue >= ticksAfter9999)
        throw ArgumentOutOfRangeError("SerializableDateTime: there is no date with " +
                                      std::to_string(ticksValue) + " ticks.");
    return ticksValue;
}

CalendarTime CalendarTime::FromTicks(std::int64_t ticks) {
    std::int64_t minutes = ticks / ticksPerMinute;
    // Ticks must not be negative. 1500 minutes are 1 day and 60 minutes: 0001-01-02 01:00.
    year_month_day date(firstDay + days(minutes / minutesPerDay));
    return {int(date.year()), int(unsigned(date.month())), int(unsigned(date.day())),
            int(minutes % minutesPerDay / 60), int(minutes % 60)};
}

std::int64_t CalendarTime::ToTicks() const {
    // Qualified because the member year hides the chrono type.
    year_month_day date = std::chrono::year(year) / month / day;
    // ok() refuses days such as February 30.
    if (!date.ok() || year < 1 || year > 9999 || hour < 0 || hour > 23 || minute < 0 || minute > 59)
        throw ArgumentOutOfRangeError("CalendarTime: there is no such time.");
    // From here on day is the count since firstDay, no longer the member.
    std::int64_t day = (sys_days(date) - firstDay).count();
    return ((day * 24 + hour) * 60 + minute) * ticksPerMinute;
}

std::string CalendarTime::ToText() const {
    char text[64];
    std::snprintf(text, sizeof(text), "%04d-%02d-%02d %02d:%02d", year, month, day, hour, minute);
    return text;
}

}  // namespace Zelk
