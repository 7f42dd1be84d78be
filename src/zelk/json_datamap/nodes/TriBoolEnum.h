#pragma once

#include <cstdint>

#include "engine/base/Enumeration.h"
#include "zelk/save_data/values/AnyValue.h"

namespace Zelk::Flags {

/// A flag that may still be undecided.
enum class TriBoolEnum : std::int32_t { False, True, Unknown };

/// What a node tells of its value: undecided is not true.
template <class T>
AnyValue ToAnyValue(const T& value) {
    if constexpr (std::is_same_v<T, TriBoolEnum>)
        return value == TriBoolEnum::True;
    else
        return value;
}

}  // namespace Zelk::Flags

template <>
inline const Engine::EnumerationNames<Zelk::Flags::TriBoolEnum>
    Engine::enumerationNames<Zelk::Flags::TriBoolEnum>{{{"False", Zelk::Flags::TriBoolEnum::False},
                                                        {"True", Zelk::Flags::TriBoolEnum::True},
                                                        {"Unknown", Zelk::Flags::TriBoolEnum::Unknown}}};
