#include "engine/text/detail/TextFlow.h"

#include <algorithm>
#include <cmath>

#include "engine/text/GlyphAtlas.h"
#include "engine/text/detail/CharacterRules.h"
#include "engine/text/detail/GlyphPicture.h"

namespace Engine::Detail {
namespace {

constexpr float largestSize = 2000;
constexpr int longestWord = 40;
constexpr float blanksPerTab = 4;
constexpr std::u16string_view ellipsisText = u"…";

/// Also for what is no number.
float ValidSize(float size) { return size > 0 ? std::min(size, largestSize) : 0; }

/// So that a text fits into its own preferred size, whatever was added and taken away in between.
float WithSlack(float length) { return length + 0.01f + length * 1e-5f; }

/// How far weight moves a letter's edge outwards, in letter sizes.
float Growth(int weight) { return float(weight - 400) / 300 * 0.015f; }

/// The part of some room that alignment leaves at the beginning.
template <class Alignment>
float RoomBefore(Alignment alignment, float room) {
    return std::isfinite(room) ? room * float(alignment) / 2 : 0;
}

/// Leaves the part of a glyph that lies within the area; false when there is none.
bool Clip(TextGlyph& glyph, Vector2 min, Vector2 max) {
    Rect whole = glyph.rect;
    Vector2 low = {std::max(whole.Min().x, min.x), std::max(whole.Min().y, min.y)};
    Vector2 high = {std::min(whole.Max().x, max.x), std::min(whole.Max().y, max.y)};
    if (low.x >= high.x || low.y >= high.y) return false;
    Vector2 pixels = glyph.atlas.Size() / whole.Size();
    Vector2 corner = glyph.atlas.Min() + (low - whole.Min()) * pixels;
    glyph.rect = Rect::FromCorners(low, high);
    glyph.atlas = Rect::FromCorners(corner, corner + (high - low) * pixels);
    return true;
}

}  // namespace

TextLayout TextFlow::Place(std::u16string_view text, const TextStyle& givenStyle, Vector2 bounds,
                           GlyphAtlas* atlas, TextLayout former) {
    style = givenStyle;
    layout = std::move(former);
    layout.size = ValidSize(style.isBestFit ? style.maximumSize : style.size);
    Read(text);
    if (style.isBestFit) FindBestFit(bounds);
    BreakLines(bounds.x);
    StackLines(bounds.y);
    ellipses.clear();
    shownLines = int(layout.lines.size());
    if (style.overflow == TextOverflow::Ellipsis) ShortenLines(bounds);
    AlignLines(bounds);
    PlaceCharacters(bounds);
    layout.glyphs.clear();
    if (atlas) AddGlyphs(*atlas, bounds);
    return std::move(layout);
}

void TextFlow::Read(std::u16string_view text) {
    characters.clear();
    letters.clear();
    ReadMarkup(text, style, layout.size, runs);
    for (int i = 0; i < int(runs.size()); i++) ReadRun(text, i);
    for (std::size_t i = 1; i < characters.size(); i++)
        characters[i].isBreakable = !characters[i].continuesCharacter &&
                                    CanBreakBetween(text[characters[i - 1].index], text[characters[i].index]);
}

void TextFlow::ReadRun(std::u16string_view text, int run) {
    int end = runs[run].end;
    auto isInWord = [text](int at) {
        return !IsBlank(text[at]) && !IsWide(text[at]) && !IsInvisible(text[at]);
    };
    for (int at = runs[run].begin; at < end;) {
        int first = at;
        char32_t codePoint = CodePointAt(text, first);
        bool isInvisible = IsInvisible(codePoint);
        bool isWord = isInWord(first);
        at += codePoint > 0xFFFF ? 2 : 1;
        while (!isInvisible && at < end && at - first < longestWord &&
               (ContinuesCharacter(text[at - 1], text[at]) || (isWord && isInWord(at))))
            at++;

        int character = int(characters.size());
        for (int i = first; i < at; i++)
            characters.push_back(
                {.index = i,
                 .run = run,
                 .isBlank = IsBlank(text[i]),
                 .isLineFeed = text[i] == '\n',
                 .continuesCharacter = i > first && ContinuesCharacter(text[i - 1], text[i])});
        if (text[first] == '\t')
            AddWord(u" ", character, blanksPerTab);
        else if (!isInvisible)
            AddWord(text.substr(first, at - first), character, 1);
    }
}

void TextFlow::AddWord(std::u16string_view word, int first, float stretch) {
    for (const ShapedGlyph& each : typeface.Shape(word)) {
        Character& character = characters[first + each.character];
        float size = runs[character.run].size;
        if (!character.isBlank) {
            Vector2 place = {character.advance, 0};
            letters.push_back({first + each.character, each.glyph, place + each.offset * size});
        }
        character.advance += each.advance * size * stretch;
    }
}

/// The largest whole step above the smallest size.
void TextFlow::FindBestFit(Vector2 bounds) {
    float largest = layout.size;
    float smallest = std::clamp(ValidSize(style.minimumSize), 1.f, std::max(largest, 1.f));
    auto fits = [&](float size) {
        Vector2 room = bounds * (largest / size);
        BreakLines(room.x);
        StackLines(room.y);
        return !isWordBroken && layout.pageCount == 1 && layout.preferredSize.x <= WithSlack(room.x) &&
               layout.preferredSize.y <= WithSlack(room.y);
    };
    if (largest <= smallest || fits(largest)) return;
    int fitting = 0;
    int tooLarge = int(std::ceil(largest - smallest));
    while (tooLarge - fitting > 1) {
        int middle = (fitting + tooLarge) / 2;
        (fits(smallest + float(middle)) ? fitting : tooLarge) = middle;
    }

    float scale = (smallest + float(fitting)) / largest;
    layout.size *= scale;
    for (TextRun& run : runs) {
        run.size *= scale;
        run.lineHeight *= scale;
    }
    for (Character& character : characters) character.advance *= scale;
    for (Letter& letter : letters) letter.offset *= scale;
}

void TextFlow::BreakLines(float width) {
    layout.lines.clear();
    isWordBroken = false;
    float limit = WithSlack(width);
    int first = 0;
    int lastBreak = 0;
    float x = 0;
    for (int i = 0; i < int(characters.size()); i++) {
        const Character& character = characters[i];
        if (character.isBreakable) lastBreak = i;
        bool canWrap = style.isWrapped && !character.isBlank && !character.continuesCharacter;
        while (canWrap && x + character.advance > limit && i > first) {
            isWordBroken |= lastBreak <= first;
            int end = lastBreak > first ? lastBreak : i;
            AddLine(first, end, true);
            first = end;
            x = 0;
            for (int k = first; k < i; k++) x += characters[k].advance;
        }
        x += character.advance;
        if (!character.isLineFeed) continue;
        AddLine(first, i + 1, false);
        first = i + 1;
        x = 0;
    }
    AddLine(first, int(characters.size()), false);
}

void TextFlow::AddLine(int first, int end, bool isWrapped) {
    TextLine line = {.first = first, .count = end - first};
    while (isWrapped && end > first && characters[end - 1].isBlank) end--;
    for (int i = first; i < end; i++) line.width += characters[i].advance;
    layout.lines.push_back(line);
}

/// Puts each line below the one before it, or at the top of the next page.
void TextFlow::StackLines(float height) {
    layout.preferredSize = {};
    layout.pageCount = 1;
    const TextLine* above = nullptr;
    for (TextLine& line : layout.lines) {
        const TextRun* run = line.count ? &runs[characters[line.first].run] : &runs.back();
        float size = run->size;
        for (int i = line.first; i < line.first + line.count; i++)
            size = std::max(size, runs[characters[i].run].size);
        line.ascent = size * typeface.Ascent();
        line.descent = size * typeface.Descent();
        line.baseline = -line.ascent;
        if (above) {
            float step =
                run->lineHeight > 0 ? run->lineHeight : (above->descent + line.ascent) * run->lineSpacing;
            float bottom = above->baseline - step - line.descent;
            if (style.overflow == TextOverflow::Pages && -bottom > WithSlack(height))
                layout.pageCount++;
            else
                line.baseline = above->baseline - step;
        }
        line.page = layout.pageCount - 1;
        layout.preferredSize.x = std::max(layout.preferredSize.x, line.width);
        layout.preferredSize.y = std::max(layout.preferredSize.y, line.descent - line.baseline);
        above = &line;
    }
    if (characters.empty()) layout.preferredSize = {};
}

void TextFlow::ShortenLines(Vector2 bounds) {
    const std::vector<TextLine>& lines = layout.lines;
    while (shownLines > 1 &&
           lines[shownLines - 1].descent - lines[shownLines - 1].baseline > WithSlack(bounds.y))
        shownLines--;
    for (int i = 0; i < shownLines; i++) {
        bool isLast = i == shownLines - 1 && shownLines < int(lines.size());
        bool isTooWide = lines[i].count > 0 && lines[i].width > WithSlack(bounds.x);
        if (isLast || isTooWide) Shorten(i, bounds.x);
    }
}

void TextFlow::Shorten(int lineIndex, float width) {
    TextLine& line = layout.lines[lineIndex];
    float advance = 0;
    for (const ShapedGlyph& each : typeface.Shape(ellipsisText)) advance += each.advance;
    int end = line.first + line.count;
    line.width = 0;
    for (int i = line.first; i < end; i++) line.width += characters[i].advance;
    while (end > line.first) {
        const Character& last = characters[end - 1];
        bool isWithin = end < int(characters.size()) && characters[end].continuesCharacter;
        if (!isWithin && !last.isBlank && !last.isLineFeed &&
            line.width + advance * runs[last.run].size <= WithSlack(width))
            break;
        line.width -= last.advance;
        end--;
    }
    int run = characters[std::max(end - 1, line.first)].run;
    ellipses.push_back({lineIndex, end, run, line.width});
    line.width += advance * runs[run].size;
}

void TextFlow::AlignLines(Vector2 bounds) {
    float width = std::isfinite(bounds.x) ? bounds.x : layout.preferredSize.x;
    for (int first = 0, end = 0; first < shownLines; first = end) {
        while (end < shownLines && layout.lines[end].page == layout.lines[first].page) end++;
        const TextLine& last = layout.lines[end - 1];
        float down = RoomBefore(style.vertical, bounds.y - (last.descent - last.baseline));
        for (int i = first; i < end; i++) {
            layout.lines[i].baseline -= down;
            layout.lines[i].left = RoomBefore(style.horizontal, width - layout.lines[i].width);
        }
    }
}

void TextFlow::PlaceCharacters(Vector2 bounds) {
    layout.characters.clear();
    auto ellipsis = ellipses.begin();
    for (int i = 0; i < int(layout.lines.size()); i++) {
        const TextLine& line = layout.lines[i];
        bool isShown = i < shownLines && (style.overflow != TextOverflow::Pages || line.page == style.page);
        int end = line.first + line.count;
        int shownEnd = ellipsis != ellipses.end() && ellipsis->line == i ? ellipsis++->character : end;
        Vector2 place = {line.left, line.baseline};
        for (int k = line.first; k < end; k++) {
            float advance = characters[k].advance;
            bool isCut = style.overflow == TextOverflow::Clip &&
                         (place.x >= bounds.x || place.x + advance < 0 || place.y - line.descent >= 0 ||
                          place.y + line.ascent <= -bounds.y);
            layout.characters.push_back(
                {characters[k].index, i, line.page, isShown && k < shownEnd && !isCut, place, advance});
            place.x += advance;
        }
    }
}

void TextFlow::AddGlyphs(GlyphAtlas& atlas, Vector2 bounds) {
    atlas.BeginLayout();
    auto ellipsis = ellipses.begin();
    auto addEllipses = [&](int upTo) {
        for (; ellipsis != ellipses.end() && ellipsis->character <= upTo; ++ellipsis) {
            const TextLine& line = layout.lines[ellipsis->line];
            Vector2 place = {line.left + ellipsis->x, line.baseline};
            for (const ShapedGlyph& each : typeface.Shape(ellipsisText)) {
                AddGlyph(atlas, each.glyph, ellipsis->character, ellipsis->run, place);
                place.x += each.advance * runs[ellipsis->run].size;
            }
        }
    };
    for (const Letter& letter : letters) {
        addEllipses(letter.character);
        const TextCharacter& character = layout.characters[letter.character];
        if (!character.isVisible) continue;
        AddGlyph(atlas, letter.glyph, letter.character, characters[letter.character].run,
                 character.position + letter.offset);
    }
    addEllipses(int(characters.size()));
    if (style.overflow == TextOverflow::Clip)
        std::erase_if(layout.glyphs,
                      [&](TextGlyph& glyph) { return !Clip(glyph, {0, -bounds.y}, {bounds.x, 0}); });
    layout.evictions = atlas.Evictions();
}

void TextFlow::AddGlyph(GlyphAtlas& atlas, std::uint32_t glyph, int character, int runIndex, Vector2 place) {
    const GlyphAtlas::Place* known = atlas.TryFind(glyph);
    if (!known) {
        GlyphPicture picture;
        typeface.Draw(glyph, picture);
        known = atlas.TryAdd(glyph, picture);
        if (!known) return;
    }
    if (known->cell < 0) return;
    const TextRun& run = runs[runIndex];
    Vector2 corner = place + known->rect.Min() * run.size;
    layout.glyphs.push_back(
        {character,
         {corner.x, corner.y, known->rect.width * run.size, known->rect.height * run.size},
         known->atlas,
         run.color,
         0.5f - Growth(run.weight) * GlyphAtlas::rangePerSize});
}

}  // namespace Engine::Detail
