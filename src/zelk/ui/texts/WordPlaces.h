#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace Zelk {

/// Up to four characters, as a key.
struct TetradChar {
    constexpr TetradChar() = default;
    constexpr TetradChar(std::u16string_view text) {
        for (char16_t c : text) Add(c);
    }
    /// What follows the fourth does not count.
    constexpr void Add(char16_t c) {
        if (count < 4) bits |= std::uint64_t(c) << 16 * count++;
    }
    constexpr bool operator==(const TetradChar&) const = default;

    std::uint64_t bits = 0;
    std::int8_t count = 0;
};

/// Goes through the places between the characters of a text, where words may end, and tells what there is to
/// know about each: the characters around it, their classes, and where the last words have ended.
class WordPlaces {
public:
    /// What is looked at together: a table of weights has one for each such combination that matters.
    struct Table {
        std::string_view name;
        std::array<std::int8_t, 4> parts;  // Places in the context; -1 for none.
    };
    static constexpr int tableCount = 42;
    static const std::array<Table, tableCount> tables;

    /// Begins behind the first character of a text that is not empty.
    explicit WordPlaces(std::u16string_view text);
    /// Index of the character behind the place; the text's length at its end.
    std::size_t Index() const { return index; }
    bool IsAtEnd() const { return index + 6 >= characters.size(); }
    TetradChar Key(int table) const;
    /// Goes on to the next place.
    void Decide(bool isBoundary);

    /// 'H' for a kanji, 'I' for hiragana, 'K' for katakana, 'A' for a Latin letter, 'N' for a digit, 'O' for
    /// others.
    static char16_t GetCharType(char16_t character);

private:
    std::u16string characters;  // With three marks before and behind the text.
    std::u16string types;
    std::size_t index = 1;
    std::array<char16_t, 3> decisions{'U', 'U', 'U'};  // Boundary, other, or unknown; the latest is the last.
};

}  // namespace Zelk

template <>
struct std::hash<Zelk::TetradChar> {
    std::size_t operator()(const Zelk::TetradChar& key) const {
        std::uint64_t mixed = key.bits * 0x9E3779B97F4A7C15;
        return std::size_t(mixed ^ mixed >> 32);
    }
};
