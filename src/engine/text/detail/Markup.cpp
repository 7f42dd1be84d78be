/*
 * Splits a text into runs of equal look by reading the tags in it. ReadMarkup searches for "<",
 * ReadTag takes the tag apart, and Apply or Restore changes a copy of the current run, which takes
 * over only when the tag is accepted. A rejected tag stays in the text as ordinary characters.
 * Runs leave out the accepted tags, so their indices still refer to the original string.
 */
#include "engine/text/detail/Markup.h"

#include <optional>

#include "engine/base/Data.h"

namespace Engine::Detail {
namespace {

// The values index the stacks in ReadMarkup, which has four; another kind needs another stack
// there.
enum class Tag { Size, Color, Weight, LineHeight };

struct TagName {
    std::string_view name;
    Tag tag;
};
// Names that share a kind also share a stack, so </weight> can close <b>.
constexpr TagName tagNames[] = {{"size", Tag::Size},
                                {"color", Tag::Color},
                                {"b", Tag::Weight},
                                {"weight", Tag::Weight},
                                {"line-height", Tag::LineHeight}};

struct NamedColor {
    std::string_view name;
    Color color;
};
constexpr NamedColor namedColors[] = {
    {"white", Color::White()},        {"black", Color::Black()},        {"gray", Color::Hex(0x808080)},
    {"red", Color::Hex(0xFF0000)},    {"green", Color::Hex(0x008000)},  {"blue", Color::Hex(0x0000FF)},
    {"yellow", Color::Hex(0xFFFF00)}, {"orange", Color::Hex(0xFFA500)}, {"purple", Color::Hex(0x800080)}};

// Brackets included. It also bounds the search for ">" behind each "<".
constexpr std::size_t longestTag = 40;
constexpr float largestSize = 2000;

/// What stands between < and >.
struct TagText {
    std::string name;
    std::string value;
    bool isEnd = false;
    std::size_t length = 0;  // With the brackets.
};

// Expects "<" at index 0. Letters become small and quotes vanish, so <COLOR="Red"> reads as color
// and red.
std::optional<TagText> ReadTag(std::u16string_view text) {
    TagText tag;
    std::string* part = &tag.name;
    for (std::size_t i = 1; i < std::min(text.size(), longestTag); i++) {
        char16_t unit = text[i];
        if (unit == '>') {
            tag.length = i + 1;
            return tag;
        }
        // A blank or a character outside ASCII ends the attempt, which keeps "a < b" ordinary
        // text.
        if (unit <= ' ' || unit > '~') return std::nullopt;
        char letter = char(unit >= 'A' && unit <= 'Z' ? unit + 32 : unit);
        if (i == 1 && letter == '/')
            tag.isEnd = true;
        else if (letter == '=' && part == &tag.name)
            part = &tag.value;
        else if (letter != '"')
            *part += letter;
    }
    return std::nullopt;
}

bool ReadColor(std::string_view value, Color& color) {
    auto named = std::ranges::find(namedColors, value, &NamedColor::name);
    if (named == std::end(namedColors)) return ParseColor(value, color);
    color = named->color;
    return true;
}

/// "40" or "150%"; a share for the latter.
bool ReadLength(std::string_view value, float& length, bool& isShare) {
    isShare = value.ends_with('%');
    if (isShare) value.remove_suffix(1);
    // Written as a negation so that NaN is refused too.
    if (!ParseNumber(value, length) || !(length >= 0 && length <= largestSize)) return false;
    if (isShare) length /= 100;
    return true;
}

/// False when the value makes no sense; the run is then as before.
bool Apply(Tag tag, const TagText& text, const TextStyle& style, TextRun& run) {
    float number = 0;
    bool isShare = false;
    switch (tag) {
        case Tag::Size:
            if (!ReadLength(text.value, number, isShare)) return false;
            // A share refers to the surrounding run, not to the style: at size 36, <size=150%>
            // gives 54, and another one within it 81.
            run.size = std::min(isShare ? run.size * number : number, largestSize);
            return true;
        case Tag::Color: {
            Color color;
            if (!ReadColor(text.value, color)) return false;
            // The style's alpha still counts, so a text that fades out takes its tagged parts
            // along.
            run.color = Color32(color.WithAlpha(color.a * style.color.a));
            run.isColorTagged = true;
            return true;
        }
        case Tag::Weight:
            if (text.name == "b") {
                run.weight = 700;
                // Refuses <b=1>. The weight is set by then, but the caller drops its copy.
                return text.value.empty();
            }
            if (!ParseNumber(text.value, number) || !(number >= 1 && number <= 1000)) return false;
            run.weight = int(number);
            return true;
        case Tag::LineHeight:
            if (!ReadLength(text.value, number, isShare)) return false;
            run.lineSpacing = number;
            // 0 means that lineSpacing counts: 120% gives a spacing of 1.2 and height 0, while 60
            // gives height 60.
            run.lineHeight = isShare ? 0 : number;
            return true;
    }
    return false;
}

/// Gives a run back what the tag had changed.
void Restore(Tag tag, const TextRun& before, TextRun& run) {
    switch (tag) {
        case Tag::Size:
            run.size = before.size;
            break;
        case Tag::Color:
            run.color = before.color;
            run.isColorTagged = before.isColorTagged;
            break;
        case Tag::Weight:
            run.weight = before.weight;
            break;
        case Tag::LineHeight:
            run.lineSpacing = before.lineSpacing;
            run.lineHeight = before.lineHeight;
            break;
    }
}

}  // namespace

void ReadMarkup(std::u16string_view text, const TextStyle& style, float size, std::vector<TextRun>& runs) {
    runs.clear();
    TextRun run = {.size = size,
                   .color = Color32(style.color),
                   .weight = style.weight,
                   .lineSpacing = style.lineSpacing};
    std::vector<TextRun> before[4];  // For each kind of tag, what it will give back.
    for (std::size_t at = 0; style.isRich && (at = text.find(u'<', at)) != text.npos;) {
        // Steps past the "<" at once; a rejected tag would otherwise be found again without end.
        std::size_t begin = at++;
        std::optional<TagText> tag = ReadTag(text.substr(begin));
        if (!tag) continue;
        auto known = std::ranges::find(tagNames, tag->name, &TagName::name);
        if (known == std::end(tagNames)) continue;
        TextRun next = run;
        std::vector<TextRun>& open = before[int(known->tag)];
        // An end tag with nothing open changes no look, but is still left out of the text.
        if (!tag->isEnd) {
            if (!Apply(known->tag, *tag, style, next)) continue;
            open.push_back(run);
        } else if (!open.empty()) {
            Restore(known->tag, open.back(), next);
            open.pop_back();
        }
        // "a<b>c" gives the runs 0 to 1 and 4 to 5. Tags side by side leave empty runs, yet begins
        // still ascend strictly, which TextLayout::RunOf needs for its search.
        run.end = int(begin);
        runs.push_back(run);
        at = begin + tag->length;
        run = next;
        run.begin = int(at);
    }
    run.end = int(text.size());
    // Added even when empty, so there is at least one run.
    runs.push_back(run);
}

}  // namespace Engine::Detail
