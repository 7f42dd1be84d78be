/*
 * Sorts characters into kinds by their code and decides from these where a line may end.
 * CanBreakBetween asks the cheap range tests first and then two constant tables, one of characters
 * that may not begin a line and one of those that may not end it. Nothing changes after the tables
 * are built.
 */
#include "engine/text/detail/CharacterRules.h"

#include <bitset>

namespace Engine::Detail {
namespace {

/// Asked for each character of a text.
class CharacterSet {
public:
    explicit CharacterSet(std::u16string_view characters) {
        for (char16_t unit : characters) units.set(unit);
    }
    bool Contains(char16_t unit) const { return units[unit]; }

private:
    // One bit for each UTF-16 unit, 8 KB a set, so no unit can lie outside.
    std::bitset<0x10000> units;
};

const CharacterSet neverFirst(
    u"!%),.:;?]}°’”‥…′″℃、。々〉》」』】〕〙〗〟〻ぁぃぅぇぉっゃゅょゎゕゖ゛゜ゝゞァィゥェォッャュョヮヵヶ・ーヽヾ〜～"
    u"！％），．：；？］｝｠｡｣､･ｧｨｩｪｫｬｭｮｯｰﾞﾟ");
const CharacterSet neverLast(u"#$([{£¥‘“〈《「『【〔〘〖〝＃＄（［｛｟￡￥｢");

constexpr bool IsFirstHalf(char16_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool IsSecondHalf(char16_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

}  // namespace

bool IsInvisible(char32_t character) {
    return character < 0x20 || (character >= 0x7F && character < 0xA0) || character == 0xAD ||
           (character >= 0x200B && character <= 0x200F) || (character >= 0x2028 && character <= 0x202E) ||
           (character >= 0x2060 && character <= 0x206F) || (character >= 0xFE00 && character <= 0xFE0F) ||
           character == 0xFEFF || (character >= 0xE0000 && character <= 0xE0FFF);
}

bool IsBlank(char16_t unit) { return unit == ' ' || unit == '\t' || unit == 0x3000 || unit == 0x200B; }

// Halves of pairs count as wide too, so lines can break around emoji; ContinuesCharacter keeps the
// two halves together.
bool IsWide(char16_t unit) { return unit >= 0x2E80 || (unit >= 0x2190 && unit < 0x2C00); }

bool ContinuesCharacter(char16_t before, char16_t unit) {
    if (unit < 0x0300) return false;
    // 0xDB40 is the first half of characters from U+E0000 on, among them further variant marks.
    return (unit < 0x0370) || (unit >= 0x20D0 && unit <= 0x20FF) || unit == 0x3099 || unit == 0x309A ||
           (unit >= 0xFE00 && unit <= 0xFE0F) || unit == 0x200D || before == 0x200D ||
           (IsFirstHalf(before) && IsSecondHalf(unit)) || unit == 0xDB40;
}

char32_t CodePointAt(std::u16string_view text, int index) {
    char16_t unit = text[index];
    // The pair D842 DFB7 gives 0x10000 + 0x10800 + 0x3B7 = U+20BB7.
    if (IsFirstHalf(unit) && index + 1 < int(text.size()) && IsSecondHalf(text[index + 1]))
        return 0x10000 + (char32_t(unit - 0xD800) << 10) + (text[index + 1] - 0xDC00);
    return IsFirstHalf(unit) || IsSecondHalf(unit) ? 0xFFFD : unit;
}

}  // namespace Engine::Detail

namespace Engine {

bool CanBreakBetween(char16_t before, char16_t after) {
    using namespace Detail;
    if (IsBlank(after) || after == '\n' || ContinuesCharacter(before, after)) return false;
    bool isBlank = IsBlank(before);
    // Two narrow characters without a blank between them belong to one word.
    if (!isBlank && !IsWide(before) && !IsWide(after)) return false;
    // This holds behind blanks as well: no line begins with ")" even when a space stands before
    // it.
    if (neverFirst.Contains(after) || neverLast.Contains(before)) return false;
    bool isDash = after == 0x2014 || after == 0x2015 || after == 0x2500;
    return !(isDash && before == after);
}

}  // namespace Engine
