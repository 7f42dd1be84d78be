/*
 * Fills a layout in steps that build on each other: Read splits the text into runs, words and
 * measured characters, BreakLines groups characters into lines, StackLines gives these baselines
 * and pages, and then lines are shortened, aligned and hidden. All steps work on the same layout,
 * so their order in Place matters. The best fit repeats only breaking and stacking, with the
 * widths measured once. Heights grow upwards, so baselines below the top are negative.
 */
#include "engine/text/detail/TextFlow.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/text/detail/CharacterRules.h"
#include "engine/text/detail/Markup.h"

namespace Engine::Detail {
namespace {

constexpr float largestSize = 2000;
// In code units. A longer row of letters is measured in several pieces; where lines break is
// decided by the characters, not by these pieces.
constexpr int longestWord = 40;
constexpr float blanksPerTab = 4;

/// Also for what is no number.
float ValidSize(float size) { return size > 0 ? std::min(size, largestSize) : 0; }

/// So that a text fits into its own preferred size, whatever was added and taken away in between.
float WithSlack(float length) { return length + 0.01f + length * 1e-5f; }

/// The part of some room that alignment leaves at the beginning.
template <class Alignment>
float RoomBefore(Alignment alignment, float room) {
    // Endless room has no middle or end, so the text stays at the beginning. Of a room of 10, an
    // alignment with the value 1 leaves 5. Negative room moves a text that is too large out over
    // the beginning.
    return std::isfinite(room) ? room * float(alignment) / 2 : 0;
}

int CommonLength(std::u16string_view a, std::u16string_view b) {
    return int(std::ranges::mismatch(a, b).in1 - a.begin());
}

/// Whether letters in both runs take the same room.
bool AreAlike(const TextRun& a, const TextRun& b) {
    // Colour and weight are not compared, as they change no width. The ends are left to Read,
    // which can keep what lies before the nearer one.
    return a.begin == b.begin && a.size == b.size && a.lineSpacing == b.lineSpacing &&
           a.lineHeight == b.lineHeight;
}

}  // namespace

void TextFlow::Place(std::u16string_view text, const TextStyle& style, Vector2 bounds) {
    // Must be worked out before the layout takes the new style and bounds. With a best fit the
    // sizes may change after reading, so no line is kept then.
    bool areLinesKept = !style.isBestFit && style.isWrapped == layout.style.isWrapped &&
                        bounds.x == layout.bounds.x && !layout.lines.empty();
    layout.style = style;
    layout.bounds = bounds;
    layout.size = ValidSize(style.isBestFit ? style.maximumSize : style.size);
    int keptCharacters = Read(text, layout.size);
    if (style.isBestFit) FindBestFit();
    // Needed after a best fit as well: its last try may have been another size, and the widths
    // have been scaled since.
    BreakLines(bounds.x, areLinesKept ? keptCharacters : 0);
    StackLines(bounds.y);
    // Lines past the count show nothing, so they need no place.
    AlignLines(style.overflow == TextOverflow::Ellipsis ? ShortenLines() : int(layout.lines.size()));
    // Comes last because it looks at the aligned baselines.
    HideLines();
}

int TextFlow::Read(std::u16string_view text, float size) {
    static std::vector<TextRun> former;  // For its memory.
    former.clear();
    former.swap(layout.runs);
    const std::vector<TextRun>& runs = layout.runs;
    ReadMarkup(text, layout.style, size, layout.runs);
    // Counts code units of the text, tags included, while the returned count is one of characters.
    int same = CommonLength(text, layout.text);
    bool isSame = same == int(text.size()) && text.size() == layout.text.size();
    for (std::size_t i = 0; i < runs.size(); i++) {
        bool isAlike = i < former.size() && AreAlike(runs[i], former[i]);
        if (isAlike && runs[i].end == former[i].end) continue;
        // A run that went from 0 to 10 and now ends at 6 keeps at most 6 units; one with another
        // size or beginning keeps only what lies before it.
        same = std::min(same, isAlike ? std::min(runs[i].end, former[i].end) : runs[i].begin);
        isSame = false;
        break;
    }
    std::vector<TextCharacter>& characters = layout.characters;
    // The runs are already the new ones, so a new colour shows without any measuring.
    if (isSame) return int(characters.size());
    layout.text = text;

    // A word that reaches up to the difference may go on there.
    std::vector<TextLayout::Word>& words = layout.words;
    // Whole words are dropped from the end. When "ab" grows to "abc", 2 units are the same and the
    // word ends at 2, so it goes and "abc" is shaped as one. Words that stay keep their run
    // numbers, since the runs up to there match one by one.
    std::size_t kept = words.size();
    while (kept > 0 && characters.back().index + 1 >= same) characters.resize(words[--kept].first);
    words.resize(kept);
    int from = characters.empty() ? 0 : characters.back().index + 1;
    int keptCharacters = int(characters.size());
    // At once for a long text, and seldom for one that grows.
    if (text.size() > characters.capacity()) characters.reserve(std::max(text.size(), characters.size() * 2));
    // Runs that end before the kept part are passed over, and the one it ends in is read from
    // there on.
    for (int i = 0; i < int(runs.size()); i++)
        if (runs[i].end > from) ReadRun(i, std::max(from, runs[i].begin));
    return keptCharacters;
}

// Splits a run into words and measures them. Letters that aren't wide gather into one word; a
// blank or a wide letter makes a word of its own, along with what continues it. No word reaches
// over the end of a run, so a word has a single size.
void TextFlow::ReadRun(int run, int from) {
    std::u16string_view text = layout.text;
    const TextRun& look = layout.runs[run];
    auto isInWord = [text](int at) {
        return !IsBlank(text[at]) && !IsWide(text[at]) && !IsInvisible(text[at]);
    };
    for (int at = from; at < look.end;) {
        int first = at;
        char32_t codePoint = CodePointAt(text, first);
        bool isInvisible = IsInvisible(codePoint);
        bool isWord = isInWord(first);
        at += codePoint > 0xFFFF ? 2 : 1;
        // An invisible character stays alone, so that nothing visible loses its width with it.
        while (!isInvisible && at < look.end && at - first < longestWord &&
               (ContinuesCharacter(text[at - 1], text[at]) || (isWord && isInWord(at))))
            at++;

        int character = int(layout.characters.size());
        layout.words.push_back({character, run});
        // One entry for each code unit, even for the second half of a pair, so that a glyph's
        // place in the word can be added to the number of the word's first character.
        for (int i = first; i < at; i++) layout.characters.push_back({.index = i});
        // Measured as a blank of four times the size: at size 20, a blank of 0.3 letter sizes
        // makes a tab 24 wide.
        if (text[first] == '\t')
            Measure(u" ", character, look.size * blanksPerTab);
        else if (!isInvisible)
            Measure(text.substr(first, at - first), character, look.size);
    }
}

void TextFlow::Measure(std::u16string_view word, int first, float size) {
    // Several glyphs may belong to one character, so their widths add up. Characters without a
    // glyph of their own keep the width they began with.
    for (const ShapedGlyph& each : typeface.Shape(word))
        layout.characters[first + each.character].advance += each.advance * size;
}

/// The largest whole step above the smallest size.
void TextFlow::FindBestFit() {
    float largest = layout.size;
    // The upper limit is at least 1, as clamp needs limits in order. With a largest size below 1
    // the search then ends at once.
    float smallest = std::clamp(ValidSize(layout.style.minimumSize), 1.f, std::max(largest, 1.f));
    // Enlarges the room instead of shrinking the letters: to try size 20 with widths measured at
    // 40, bounds of 100 become 200. This works because widths and heights all grow in step with
    // the size.
    auto fits = [&](float size) {
        Vector2 room = layout.bounds * (largest / size);
        BreakLines(room.x);
        StackLines(room.y);
        return !isWordBroken && layout.pageCount == 1 && layout.preferredSize.x <= WithSlack(room.x) &&
               layout.preferredSize.y <= WithSlack(room.y);
    };
    if (largest <= smallest || fits(largest)) return;
    // Steps above the smallest size, which is taken without a try even if the text doesn't fit.
    // From 10 to 40 the steps are 0 to 30: 15 tries size 25, and if that fits, 22 tries size 32.
    int fitting = 0;
    int tooLarge = int(std::ceil(largest - smallest));
    while (tooLarge - fitting > 1) {
        int middle = (fitting + tooLarge) / 2;
        (fits(smallest + float(middle)) ? fitting : tooLarge) = middle;
    }

    float scale = (smallest + float(fitting)) / largest;
    layout.size *= scale;
    // The runs have to shrink along with the widths, for the next Read compares them to learn
    // which widths still hold.
    for (TextRun& run : layout.runs) {
        run.size *= scale;
        run.lineHeight *= scale;
    }
    for (TextCharacter& character : layout.characters) character.advance *= scale;
}

void TextFlow::BreakLines(float width, int keptCharacters) {
    std::vector<TextCharacter>& characters = layout.characters;
    std::vector<TextLine>& lines = layout.lines;
    // A line is decided at the latest by the first character of the second one after it.
    auto isBefore = [&](const TextLine& line) { return line.first < keptCharacters; };
    // If lines begin at 0, 10, 20 and 30 and 25 characters are kept, three begin before that, and
    // only the first of them stays.
    auto kept = std::ranges::partition_point(lines, isBefore) - lines.begin() - 2;
    lines.resize(std::max(kept, std::ptrdiff_t(0)));

    isWordBroken = false;
    float limit = WithSlack(width);
    int first = lines.empty() ? 0 : lines.back().first + lines.back().count;
    // At or before first, it means that the line has no place to break yet.
    int lastBreak = first;
    float x = 0;
    char16_t before = 0;
    for (int i = first; i < int(characters.size()); i++) {
        TextCharacter& character = characters[i];
        char16_t unit = UnitOf(i);
        bool continues = before && ContinuesCharacter(before, unit);
        if (before && CanBreakBetween(before, unit)) lastBreak = i;
        before = unit;
        // Blanks may stand out over the edge, and a mark stays with its letter; neither begins a
        // new line by itself.
        bool canWrap = layout.style.isWrapped && !continues && !IsBlank(unit);
        // Repeats because what moves to the new line may be too wide again. At least one character
        // stays in a line, however narrow the room, or this would not end.
        while (canWrap && x + character.advance > limit && i > first) {
            // Tells FindBestFit that this size is too large, even though the lines fit.
            isWordBroken |= lastBreak <= first;
            int end = lastBreak > first ? lastBreak : i;
            AddLine(first, end, true);
            first = end;
            x = 0;
            // What stood after the break moves along. With widths of 10, room for 45 and a break
            // before character 3, character 4 doesn't fit: character 3 goes to x = 0 and character
            // 4 follows at 10.
            for (int k = first; k < i; k++) {
                characters[k].x = x;
                characters[k].line = int(lines.size());
                x += characters[k].advance;
            }
        }
        character.x = x;
        character.line = int(lines.size());
        x += character.advance;
        if (unit != '\n') continue;
        // The line feed belongs to the line that it ends.
        AddLine(first, i + 1, false);
        first = i + 1;
        x = 0;
    }
    // Added even when empty, so there is at least one line, and a text that ends with a line feed
    // has an empty one below.
    AddLine(first, int(characters.size()), false);
}

void TextFlow::AddLine(int first, int end, bool isWrapped) {
    TextLine line = {.first = first, .count = end - first};
    const TextRun* run = &layout.RunOf(first);
    float size = run->size;
    // The tallest run sets the height of the line. Empty runs between tags don't count.
    for (const TextRun* last = &layout.RunOf(std::max(end - 1, first)); run < last;)
        if (++run; run->begin < run->end) size = std::max(size, run->size);
    line.ascent = size * typeface.Ascent();
    line.descent = size * typeface.Descent();
    while (isWrapped && end > first && IsBlank(UnitOf(end - 1))) end--;
    // Only for measuring: blanks at the end of a wrapped line add nothing to its width. StackLines
    // sets this back to the full count.
    line.shown = end - first;
    line.width = layout.ShownWidth(line);
    layout.lines.push_back(line);
}

/// Puts each line below the one before it, or at the top of the next page.
void TextFlow::StackLines(float height) {
    layout.preferredSize = {};
    layout.pageCount = 1;
    const TextLine* above = nullptr;
    for (TextLine& line : layout.lines) {
        // Where a line stands at the top of a page; a line that opens a new page keeps this.
        line.baseline = -line.ascent;
        if (above) {
            const TextRun& run = layout.RunOf(line.first);
            // The run of the line's first character decides. Without a fixed height, a descent of
            // 3 above an ascent of 9 at a spacing of 1.5 makes a step of 18.
            float step =
                run.lineHeight > 0 ? run.lineHeight : (above->descent + line.ascent) * run.lineSpacing;
            float bottom = above->baseline - step - line.descent;
            if (layout.style.overflow == TextOverflow::Pages && -bottom > WithSlack(height))
                layout.pageCount++;
            else
                line.baseline = above->baseline - step;
        }
        line.page = layout.pageCount - 1;
        // Kept lines may have been moved, hidden or shortened for the former text, so this is set
        // afresh.
        line.left = 0;
        line.shown = line.count;
        line.endsWithEllipsis = false;
        layout.preferredSize.x = std::max(layout.preferredSize.x, line.width);
        // The largest height of any page, not their sum.
        layout.preferredSize.y = std::max(layout.preferredSize.y, line.descent - line.baseline);
        above = &line;
    }
    if (layout.characters.empty()) layout.preferredSize = {};
}

int TextFlow::ShortenLines() {
    std::vector<TextLine>& lines = layout.lines;
    std::size_t count = lines.size();
    // The first line stays even when it is too tall.
    while (count > 1 && lines[count - 1].descent - lines[count - 1].baseline > WithSlack(layout.bounds.y))
        lines[--count].shown = 0;
    for (std::size_t i = 0; i < count; i++) {
        // The last line left has an ellipsis only if others were dropped after it.
        bool isLast = i == count - 1 && count < lines.size();
        bool isTooWide = lines[i].count > 0 && lines[i].width > WithSlack(layout.bounds.x);
        if (isLast || isTooWide) Shorten(lines[i]);
    }
    return int(count);
}

void TextFlow::Shorten(TextLine& line) {
    // Must come first, as ShownWidth adds the ellipsis only to a line marked so.
    line.endsWithEllipsis = true;
    // Takes characters from the end until the rest fits together with the ellipsis, down to none
    // at all. It doesn't stop within a letter and its marks, nor after a blank or a line feed.
    for (; line.shown > 0; line.shown--) {
        int end = line.first + line.shown;
        char16_t last = UnitOf(end - 1);
        bool isWithin = end < int(layout.characters.size()) && ContinuesCharacter(last, UnitOf(end));
        if (!isWithin && !IsBlank(last) && last != '\n' && ShownWidth(line) <= WithSlack(layout.bounds.x))
            break;
    }
}

void TextFlow::AlignLines(int count) {
    std::span lines(layout.lines.data(), count);
    // Without a limit, lines are aligned to the widest of them.
    float width = std::isfinite(layout.bounds.x) ? layout.bounds.x : layout.preferredSize.x;
    while (!lines.empty()) {
        auto isOnPage = [&](const TextLine& line) { return line.page == lines.front().page; };
        auto end = std::ranges::find_if_not(lines, isOnPage);
        std::span page(lines.begin(), end);
        const TextLine& last = page.back();
        // Each page is moved by itself: in bounds of 100, a page 60 high leaves 40, and an
        // alignment of 1 moves it down by 20.
        float down = RoomBefore(layout.style.vertical, layout.bounds.y - (last.descent - last.baseline));
        for (TextLine& line : page) {
            line.baseline -= down;
            float shown = line.endsWithEllipsis ? ShownWidth(line) : line.width;
            line.left = RoomBefore(layout.style.horizontal, width - shown);
        }
        lines = {end, lines.end()};
    }
}

void TextFlow::HideLines() {
    bool isClipped = layout.style.overflow == TextOverflow::Clip;
    bool hasPages = layout.style.overflow == TextOverflow::Pages;
    for (TextLine& line : layout.lines) {
        float top = line.baseline + line.ascent, bottom = line.baseline - line.descent;
        // Only lines that lie wholly outside go; those cut by an edge are left to the drawing.
        bool isOutside = isClipped && (bottom >= 0 || top <= -layout.bounds.y);
        if (isOutside || (hasPages && line.page != layout.style.page)) line.shown = 0;
    }
}

float TextFlow::ShownWidth(const TextLine& line) {
    float width = layout.ShownWidth(line);
    if (!line.endsWithEllipsis) return width;
    // Sized like the last character shown, or the line's first when none is left. TextDrawing
    // picks the run in the same way, so the measured and the drawn ellipsis agree.
    float size = layout.RunOf(line.first + std::max(line.shown - 1, 0)).size;
    for (const ShapedGlyph& each : typeface.Ellipsis()) width += each.advance * size;
    return width;
}

}  // namespace Engine::Detail
