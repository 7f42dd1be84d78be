/*
 * Reorders the UTF-16 units of a text and puts them back. Text is split into units, shuffled with
 * a generator seeded from the unit count and the code, and joined to UTF-8 again. Restoring
 * repeats the same shuffle on positions, which works because shuffling leaves the count, and so
 * the seed, as it was.
 */
#include "zelk/save_data/boxes/ShuffleStringUtil.h"

#include <numeric>
#include <vector>

#include "engine/base/Text.h"
#include "zelk/save_data/boxes/detail/StoredConstants.h"

namespace Zelk {
namespace {

constexpr bool IsFirstHalf(char32_t unit) { return (unit & 0xFFFFFC00) == 0xD800; }
constexpr bool IsSecondHalf(char32_t unit) { return (unit & 0xFFFFFC00) == 0xDC00; }

/// As UTF-8, with three bytes for a half that stands alone.
std::string FromUnits(const std::u16string& units) {
    std::string text;
    for (std::size_t i = 0; i < units.size(); i++) {
        char32_t unit = units[i];
        // Units that meet by chance after shuffling are joined too, which loses nothing, as
        // ToUnits splits them again. D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
        if (IsFirstHalf(unit) && i + 1 < units.size() && IsSecondHalf(units[i + 1]))
            AppendCodePoint(text, 0x10000 + ((unit - 0xD800) << 10) + (units[++i] - 0xDC00u));
        else if (IsFirstHalf(unit) || IsSecondHalf(unit))
            text += {char(0xE0 | unit >> 12), char(0x80 | (unit >> 6 & 0x3F)), char(0x80 | (unit & 0x3F))};
        else
            AppendCodePoint(text, unit);
    }
    return text;
}

std::u16string ToUnits(std::string_view text) {
    std::u16string units;
    while (!text.empty()) {
        // Valid UTF-8 has no such sequence, so no whole letter is taken for a half. ED A0 BD gives
        // back D83D.
        bool isHalf =
            text.size() >= 3 && text[0] == '\xED' && (text[1] & 0xE0) == 0xA0 && (text[2] & 0xC0) == 0x80;
        if (isHalf) {
            units += char16_t(0xD000 | (text[1] & 0x3F) << 6 | (text[2] & 0x3F));
            text.remove_prefix(3);
            continue;
        }
        char32_t letter = TakeCodePoint(text);
        if (letter >= 0x10000) {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that pairs do not store.
            units += char16_t(0xD7C0 + (letter >> 10));
            units += char16_t(0xDC00 + (letter & 0x3FF));
        } else {
            units += char16_t(letter);
        }
    }
    return units;
}

}  // namespace

// Names already stored depend on these values and their order; with any change they could no
// longer be restored.
Xor128Struct ShuffleStringUtil::MakeRand(std::int32_t code, std::int32_t seed) {
    auto bits = std::uint32_t(seed), codeBits = std::uint32_t(code);
    return {bits ^ Stored::shuffleX, RotL(bits, Stored::shuffleSeedTurn) ^ Stored::shuffleY,
            codeBits ^ Stored::shuffleZ, RotL(codeBits, Stored::shuffleCodeTurn) ^ Stored::shuffleW};
}

std::string ShuffleStringUtil::ShuffleString(std::string_view str, std::int32_t code) {
    std::u16string units = ToUnits(str);
    int length = int(units.size());
    Shuffle(units.data(), length, MakeRand(code, length));
    return FromUnits(units);
}

std::string ShuffleStringUtil::UnshuffleString(std::string_view str, std::int32_t code) {
    std::u16string shuffled = ToUnits(str);
    int length = int(shuffled.size());
    std::vector<int> origins(shuffled.size());
    std::iota(origins.begin(), origins.end(), 0);
    Shuffle(origins.data(), length, MakeRand(code, length));
    std::u16string units(shuffled.size(), u' ');
    // If the positions 0, 1, 2 became 2, 0, 1, then "abc" was stored as "cab", and its "c" returns
    // to place 2.
    for (std::size_t i = 0; i < shuffled.size(); i++) units[std::size_t(origins[i])] = shuffled[i];
    return FromUnits(units);
}

}  // namespace Zelk
