#pragma once

#include "engine/base/Enumeration.h"

/// The times of day that a layout can be shown at.
enum class LayoutTime { Daytime = 1, Evening, Night };
template <>
inline const Engine::EnumerationNames<LayoutTime> Engine::enumerationNames<LayoutTime>{
    {{"Daytime", LayoutTime::Daytime}, {"Evening", LayoutTime::Evening}, {"Night", LayoutTime::Night}}};

/// Any of them: a sum of 2 for day, 4 for evening and 8 for night.
enum class LayoutTimeMask { None = 0, Daytime = 2, Evening = 4, Night = 8 };

constexpr LayoutTimeMask ToMask(LayoutTime time) { return LayoutTimeMask(1 << int(time)); }
constexpr bool Contains(LayoutTimeMask mask, LayoutTime time) { return int(mask) & int(ToMask(time)); }
