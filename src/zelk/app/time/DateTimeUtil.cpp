#include "zelk/app/time/DateTimeUtil.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Time.h"

namespace Zelk {
namespace {

constexpr double ticksPerHour = 36'000'000'000;
constexpr std::int64_t lowerTime = 637528320000000000;  // The first of April 2021.

std::int64_t value = 0;  // What was answered last.
int returnCount = 0;     // How often it has followed the device back.

}  // namespace

std::int64_t DateTimeUtil::UtcNow() {
    std::int64_t now = std::max(Engine::Clock::Current().UtcTicks(), lowerTime);
    if (value <= now) return value = now;
    auto step = std::int64_t(std::pow(8.0, double(float(returnCount) * 0.1f + 1)) * ticksPerHour);
    if (value - now >= step) {
        returnCount++;
        value = now + step;
    }
    return value;
}

void DateTimeUtil::Reset() { value = returnCount = 0; }

}  // namespace Zelk
