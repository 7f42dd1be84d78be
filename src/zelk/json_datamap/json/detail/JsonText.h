#pragma once

#include <string>
#include <string_view>

#include "engine/base/Text.h"

namespace Zelk::Detail {

inline bool IsPlain(char c) { return static_cast<signed char>(c) >= 0; }

/// Whether it is proper UTF-8.
inline bool IsValid(std::string_view text) {
    bool isPlain = true;
    for (char c : text) isPlain &= IsPlain(c);
    if (isPlain) return true;
    while (!text.empty()) {
        if (IsPlain(text[0])) {
            text.remove_prefix(1);
            continue;
        }
        // A wrong byte is taken alone.
        std::size_t before = text.size();
        Engine::TakeCodePoint(text);
        if (before - text.size() == 1) return false;
    }
    return true;
}

/// The text itself, or a copy in which each wrong byte has become U+FFFD.
inline std::string_view ValidText(std::string_view text, std::string& copy) {
    if (IsValid(text)) return text;
    copy.clear();
    copy.reserve(text.size());
    for (std::string_view rest = text; !rest.empty();)
        Engine::AppendCodePoint(copy, Engine::TakeCodePoint(rest));
    return copy;
}

}  // namespace Zelk::Detail
