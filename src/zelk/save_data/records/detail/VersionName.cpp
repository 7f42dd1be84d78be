#include "zelk/save_data/records/detail/VersionName.h"

#include <algorithm>
#include <cstdio>

#include "engine/base/Errors.h"
#include "zelk/save_data/values/SerializableDateTime.h"

namespace Zelk {

std::string VersionName::Make(const std::string& key, std::int64_t date) {
    CalendarTime time = CalendarTime::FromTicks(date);
    char end[64];
    std::snprintf(end, sizeof(end), "@%02d%02d%02d%02d%02d", time.year % 100, time.month, time.day, time.hour,
                  time.minute);
    return key + end;
}

std::optional<std::string> VersionName::TryGetKey(std::string_view name) {
    std::size_t at = name.rfind('@');
    if (at == name.npos || name.size() - at != 11) return {};
    bool isVersion = std::ranges::all_of(name.substr(at + 1), [](char c) { return c >= '0' && c <= '9'; });
    return isVersion ? std::optional(std::string(name.substr(0, at))) : std::nullopt;
}

std::optional<std::int64_t> VersionName::TryGetDate(std::string_view name) {
    if (!TryGetKey(name)) return {};
    auto part = [&](std::size_t fromEnd) {
        std::string_view digits = name.substr(name.size() - fromEnd, 2);
        return (digits[0] - '0') * 10 + digits[1] - '0';
    };
    try {
        return CalendarTime{2000 + part(10), part(8), part(6), part(4), part(2)}.ToTicks();
    } catch (const ArgumentOutOfRangeError&) {
        return {};
    }
}

}  // namespace Zelk
