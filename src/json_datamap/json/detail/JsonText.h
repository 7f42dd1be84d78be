#pragma once

#include <string>
#include <string_view>

#include "engine/base/Text.h"

namespace Zelk::Detail {

/// The text itself, or a copy in which each wrong byte has become U+FFFD.
inline std::string_view ValidText(std::string_view text, std::string& copy) {
    bool isPlain = true;
    for (char c : text) isPlain &= static_cast<unsigned char>(c) < 0x80;
    if (isPlain) return text;
    copy.clear();
    copy.reserve(text.size());
    for (std::string_view rest = text; !rest.empty();)
        Engine::AppendCodePoint(copy, Engine::TakeCodePoint(rest));
    return copy;
}

}  // namespace Zelk::Detail
