#pragma once

#include <algorithm>
#include <string_view>

namespace Engine::Detail {

/// Takes the next word off a line; empty at its end.
inline std::string_view TakeWord(std::string_view& line) {
    std::size_t begin = std::min(line.find_first_not_of(' '), line.size());
    std::size_t end = std::min(line.find(' ', begin), line.size());
    std::string_view word = line.substr(begin, end - begin);
    line.remove_prefix(end);
    return word;
}

}  // namespace Engine::Detail
