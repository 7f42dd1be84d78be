/*
 * Turns the part of a layout that the view shows into a flat list of glyph rectangles with their
 * places in the atlas. Draw picks lines by height, DrawLine picks characters by width, DrawWord
 * shapes the words again and Add finds or makes the letter in the atlas. The layout must be
 * finished, since its lines, character positions and runs are only read here.
 */
#include "engine/text/detail/TextDrawing.h"

#include <algorithm>

#include "engine/text/GlyphAtlas.h"
#include "engine/text/detail/CharacterRules.h"
#include "engine/text/detail/GlyphPicture.h"

namespace Engine::Detail {
namespace {

/// How far weight moves a letter's edge outwards, in letter sizes.
float Growth(int weight) { return float(weight - 400) / 300 * 0.015f; }

/// Leaves the part of a glyph that lies within the area; false when there is none.
bool Clip(TextGlyph& glyph, Vector2 min, Vector2 max) {
    Rect whole = glyph.rect;
    Vector2 low = {std::max(whole.Min().x, min.x), std::max(whole.Min().y, min.y)};
    Vector2 high = {std::min(whole.Max().x, max.x), std::min(whole.Max().y, max.y)};
    // A rect without width or height leaves here too, so the division below has no zero in it.
    if (low.x >= high.x || low.y >= high.y) return false;
    // Atlas pixels per unit: a glyph 10 wide with 20 pixels has 2, so cutting 3 units at the left
    // moves the atlas corner by 6 pixels.
    Vector2 pixels = glyph.atlas.Size() / whole.Size();
    Vector2 corner = glyph.atlas.Min() + (low - whole.Min()) * pixels;
    glyph.rect = Rect::FromCorners(low, high);
    glyph.atlas = Rect::FromCorners(corner, corner + (high - low) * pixels);
    return true;
}

}  // namespace

void TextDrawing::Draw() {
    glyphs.clear();
    atlas.BeginText();
    for (const TextLine& line : layout.lines) {
        bool isOutside =
            line.baseline + line.ascent < view.min.y || line.baseline - line.descent > view.max.y;
        if (!isOutside) DrawLine(line);
    }
    Vector2 bounds = layout.bounds;
    // Heights grow upwards from the top of the text at 0, so the area reaches down to -bounds.y.
    if (layout.style.overflow == TextOverflow::Clip)
        std::erase_if(glyphs, [&](TextGlyph& glyph) { return !Clip(glyph, {0, -bounds.y}, {bounds.x, 0}); });
}

void TextDrawing::DrawLine(const TextLine& line) {
    auto characters = std::span(layout.characters).subspan(line.first, line.shown);
    // Characters of a line stand from left to right, which the binary search below needs.
    auto isBefore = [&](const TextCharacter& each) { return line.left + each.x + each.advance < view.min.x; };
    int first = line.first + int(std::ranges::partition_point(characters, isBefore) - characters.begin());
    int end = line.first + line.shown;
    // A word that was broken begins in the line before.
    auto word = std::ranges::upper_bound(layout.words, first, {}, &TextLayout::Word::first);
    if (word != layout.words.begin()) --word;
    for (; first < end && word != layout.words.end() && word->first < end; ++word) {
        float left = line.left + layout.characters[word->first].x;
        // For a word that began in an earlier line, x belongs to that line and tells nothing about
        // this one. Past the right edge there is no need for the ellipsis either, as it comes
        // last.
        if (word->first >= line.first && left > view.max.x) return;
        DrawWord(*word, line, first, end);
    }
    if (!line.endsWithEllipsis || line.left + layout.ShownWidth(line) > view.max.x) return;
    Vector2 place = {line.left + layout.ShownWidth(line), line.baseline};
    // A line shortened to nothing takes the run of its first character, as TextFlow::ShownWidth
    // does when it measures.
    const TextRun& run = layout.RunOf(std::max(end - 1, line.first));
    for (const ShapedGlyph& each : typeface.Ellipsis()) {
        Add(each, end, run, place);
        place.x += each.advance * run.size;
    }
}

void TextDrawing::DrawWord(const TextLayout::Word& word, const TextLine& line, int first, int end) {
    // The word must be an element of layout.words, for its neighbour is read to find where it
    // ends. Each character stands for one code unit, so the difference is also the length in the
    // text.
    int next = &word == &layout.words.back() ? int(layout.characters.size()) : (&word)[1].first;
    auto index = layout.characters[word.first].index;
    std::u16string_view text = std::u16string_view(layout.text).substr(index, next - word.first);
    if (IsBlank(text[0]) || IsInvisible(CodePointAt(text, 0))) return;
    const TextRun& run = layout.runs[word.run];
    // One character may have several glyphs.
    int character = -1;
    float x = 0;
    for (const ShapedGlyph& each : typeface.Shape(text)) {
        // The layout knows where a character begins, so x only adds up the glyphs within one. With
        // advances of 0.5 and 0.1 at size 20, the second glyph stands 10 further right, and the
        // next character starts from 0 again.
        if (std::exchange(character, word.first + each.character) != word.first + each.character) x = 0;
        if (character >= end) return;
        float left = line.left + layout.characters[character].x + x;
        // The whole word is shaped even if it began in the line before; its characters up to first
        // are passed over.
        if (character >= first) Add(each, character, run, {left, line.baseline});
        x += each.advance * run.size;
    }
}

void TextDrawing::Add(const ShapedGlyph& glyph, int character, const TextRun& run, Vector2 place) {
    const GlyphAtlas::Letter* letter = nullptr;
    // Where many large letters find no room, they have less detail.
    for (int detail = GlyphAtlas::DetailFor(run.size * view.pixelsPerUnit); detail && !letter; detail /= 2) {
        letter = atlas.TryFind(glyph.glyph, detail);
        if (letter) break;
        GlyphPicture picture(detail);
        typeface.Draw(glyph.glyph, picture);
        letter = atlas.TryAdd(glyph.glyph, picture);
    }
    // No room even at the lowest detail: the glyph is left out and the others go on.
    if (!letter) return;
    place += glyph.offset * run.size;
    for (const GlyphAtlas::Part& part : letter->parts) {
        Vector2 from = place + part.rect.Min() * run.size, to = place + part.rect.Max() * run.size;
        // A weight of 400 leaves the edge at 0.5; 700 lowers it by 0.015 * rangePerSize.
        glyphs.push_back({.character = character,
                          .rect = Rect::FromCorners(from, to),
                          .atlas = part.atlas,
                          .color = run.color,
                          .isColorTagged = run.isColorTagged,
                          .size = run.size,
                          .edge = 0.5f - Growth(run.weight) * GlyphAtlas::rangePerSize,
                          .step = letter->step});
    }
}

}  // namespace Engine::Detail
