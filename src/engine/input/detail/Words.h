#pragma once

#include <charconv>
#include <optional>
#include <string>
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

template <class Number>
std::optional<Number> TryReadNumber(std::string_view word) {
    Number number{};
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size()) return {};
    if constexpr (std::is_floating_point_v<Number>)
        if (!std::isfinite(number)) return {};
    return number;
}

/// The shortest text that reads back as the same number.
template <class Number>
std::string WriteNumber(Number number) {
    char buffer[32];
    return {buffer, std::to_chars(buffer, buffer + sizeof buffer, number).ptr};
}

}  // namespace Engine::Detail
