#pragma once

#include <optional>
#include <string_view>

#include "engine/input/Controls.h"

namespace Engine::Detail {

/// Empty for a key without a name, which no file can speak of.
template <class Control>
std::string_view NameOf(Control control) {
    for (const auto& [name, value] : enumerationNames<Control>.names)
        if (value == control) return name;
    return {};
}

template <class Control>
std::optional<Control> TryFindControl(std::string_view name) {
    for (const auto& [known, value] : enumerationNames<Control>.names)
        if (known == name) return value;
    return {};
}

}  // namespace Engine::Detail
