#include "zelk/ui/texts/GlyphorRubyUtil.h"

#include <string_view>

#include "engine/base/Text.h"

namespace Zelk {

static bool HasTagAt(std::string_view text, std::size_t place, std::string_view tag) {
    return Engine::EqualsIgnoringCase(text.substr(place, tag.size()), tag);
}

/// From a place on to the end of its line; npos when there is none.
static std::size_t FindTag(std::string_view text, std::size_t from, std::string_view tag) {
    for (; from < text.size() && text[from] != '\n'; from++)
        if (HasTagAt(text, from, tag)) return from;
    return std::string_view::npos;
}

std::string GlyphorRubyUtil::RemoveRubyTag(std::string text) {
    constexpr std::string_view begin = "<r=", end = "</r>";
    for (std::size_t place = text.find('<'); place < text.size(); place = text.find('<', place)) {
        std::size_t bracket = HasTagAt(text, place, begin) ? FindTag(text, place, ">") : std::string::npos;
        std::size_t close = FindTag(text, bracket, end);
        if (close == std::string::npos) {
            place++;
            continue;
        }
        std::size_t reading = bracket + 1 - place;
        text.erase(close, end.size());
        text.erase(place, reading);
        place = close - reading;
    }
    return text;
}

}  // namespace Zelk
