#include "zelk/ui/texts/WordPlaces.h"

namespace Zelk {
namespace {

// Three characters before the place and three behind it, their types, the last three decisions. Short, for
// the table below.
// NOLINTNEXTLINE(readability-identifier-naming)
enum : std::int8_t { w1, w2, w3, w4, w5, w6, c1, c2, c3, c4, c5, c6, p1, p2, p3, no = -1 };

constexpr bool IsIn(char16_t c, char16_t first, char16_t last) { return c >= first && c <= last; }

}  // namespace

constexpr std::array<WordPlaces::Table, WordPlaces::tableCount> WordPlaces::tables{{
    {"UP1", {p1, no, no, no}}, {"UP2", {p2, no, no, no}}, {"UP3", {p3, no, no, no}},
    {"BP1", {p1, p2, no, no}}, {"BP2", {p2, p3, no, no}}, {"UW1", {w1, no, no, no}},
    {"UW2", {w2, no, no, no}}, {"UW3", {w3, no, no, no}}, {"UW4", {w4, no, no, no}},
    {"UW5", {w5, no, no, no}}, {"UW6", {w6, no, no, no}}, {"BW1", {w2, w3, no, no}},
    {"BW2", {w3, w4, no, no}}, {"BW3", {w4, w5, no, no}}, {"TW1", {w1, w2, w3, no}},
    {"TW2", {w2, w3, w4, no}}, {"TW3", {w3, w4, w5, no}}, {"TW4", {w4, w5, w6, no}},
    {"UC1", {c1, no, no, no}}, {"UC2", {c2, no, no, no}}, {"UC3", {c3, no, no, no}},
    {"UC4", {c4, no, no, no}}, {"UC5", {c5, no, no, no}}, {"UC6", {c6, no, no, no}},
    {"BC1", {c2, c3, no, no}}, {"BC2", {c3, c4, no, no}}, {"BC3", {c4, c5, no, no}},
    {"TC1", {c1, c2, c3, no}}, {"TC2", {c2, c3, c4, no}}, {"TC3", {c3, c4, c5, no}},
    {"TC4", {c4, c5, c6, no}}, {"UQ1", {p1, c1, no, no}}, {"UQ2", {p2, c2, no, no}},
    {"UQ3", {p3, c3, no, no}}, {"BQ1", {p2, c2, c3, no}}, {"BQ2", {p2, c3, c4, no}},
    {"BQ3", {p3, c2, c3, no}}, {"BQ4", {p3, c3, c4, no}}, {"TQ1", {p2, c1, c2, c3}},
    {"TQ2", {p2, c2, c3, c4}}, {"TQ3", {p3, c1, c2, c3}}, {"TQ4", {p3, c2, c3, c4}},
}};

char16_t WordPlaces::GetCharType(char16_t c) {
    if (IsIn(c, 'A', 'Z') || IsIn(c, 'a', 'z') || IsIn(c, u'Ａ', u'Ｚ')) return 'A';
    if (IsIn(c, u'ぁ', u'ん')) return 'I';
    if (IsIn(c, u'ァ', u'ヴ') || IsIn(c, u'ｱ', u'ﾝ')) return 'K';
    if (IsIn(c, '0', '9') || IsIn(c, u'０', u'９')) return 'N';
    if (IsIn(c, u'一', 0x9FA0) || c == u'々' || c == u'〆' || c == u'ヵ' || c == u'ヶ') return 'H';
    if (c == u'ー' || c == u'ｰ' || c == u'ﾞ' || c == u'ﾟ') return 'K';
    return 'O';
}

WordPlaces::WordPlaces(std::u16string_view text)
    : characters(u"\x13\x12\x10" + std::u16string(text) + u"\x21\x22\x23"), types(characters.size(), 'O') {
    for (std::size_t i = 0; i < text.size(); i++) types[i + 3] = GetCharType(text[i]);
}

TetradChar WordPlaces::Key(int table) const {
    TetradChar key;
    for (std::int8_t part : tables[std::size_t(table)].parts) {
        if (part == no) break;
        if (part < c1)
            key.Add(characters[index + std::size_t(part)]);
        else if (part < p1)
            key.Add(types[index + std::size_t(part - c1)]);
        else
            key.Add(decisions[std::size_t(part - p1)]);
    }
    return key;
}

void WordPlaces::Decide(bool isBoundary) {
    decisions = {decisions[1], decisions[2], isBoundary ? u'B' : u'O'};
    index++;
}

}  // namespace Zelk
