#pragma once

#include <limits>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Shapes.h"
#include "engine/text/TextStyle.h"

namespace Engine {

/// One UTF-16 unit of the text. Tags are no characters; spaces and line feeds are, and a line feed belongs to
/// the line that it ends.
struct TextCharacter {
    /// Where it stands in the string.
    int index = 0;
    int line = 0;
    /// Its left end, from that of the line.
    float x = 0;
    float advance = 0;
};

/// Characters from `first` on, which stand side by side.
struct TextLine {
    int first = 0;
    int count = 0;
    /// How many of them are drawn: fewer where the text overflows, and no one of other pages.
    int shown = 0;
    bool endsWithEllipsis = false;
    int page = 0;
    float left = 0;
    /// Without the spaces at which it was wrapped.
    float width = 0;
    float baseline = 0;
    /// Room above and below the base line.
    float ascent = 0;
    float descent = 0;
};

/// A part of a text that looks the same.
struct TextRun {
    /// Index into the string; the run lasts to the next one's begin or the next tag.
    int begin = 0;
    int end = 0;
    float size = 0;
    Color32 color;
    bool isColorTagged = false;
    int weight = 400;
    /// Distance of the base lines, or a multiple of the font's own when that is not given.
    float lineSpacing = 1;
    float lineHeight = 0;
};

/// A text in its place. The origin is the top left corner of the bounds and y points up, so text within the
/// bounds has negative y. Each page begins at the top.
struct TextLayout {
    std::vector<TextCharacter> characters;
    std::vector<TextLine> lines;
    int pageCount = 1;
    /// What the text takes up when no line is wider than the bounds; may be higher than they are.
    Vector2 preferredSize;
    /// The letter size in use; of interest after a best fit.
    float size = 0;

    int PageOf(int character) const { return lines[characters[character].line].page; }
    /// How that character looks; behind the text's end, what stood there would look so.
    const TextRun& RunOf(int character) const;
    /// From the line's left end to the end of what is drawn, without an ellipsis.
    float ShownWidth(const TextLine& line) const;

    // What it was made of. Font goes on from there when a text has only changed towards its end.
    struct Word {
        int first = 0;  // Character.
        int run = 0;
    };
    std::u16string text;
    TextStyle style;
    Vector2 bounds;
    std::vector<TextRun> runs;
    std::vector<Word> words;
};

/// The part of a layout that is drawn, and how finely.
struct TextView {
    static constexpr float infinite = std::numeric_limits<float>::infinity();

    Vector2 min = {-infinite, -infinite};
    Vector2 max = {infinite, infinite};
    float pixelsPerUnit = 1;
};

/// One letter to draw, or a part of a large one. Where the sampled value exceeds `edge`, the pixel lies
/// within the letter; heavier letters have a lower edge. See GlyphAtlas.
struct TextGlyph {
    /// Index into the layout's characters, never descending: the first letters up to some character are a
    /// text that is being revealed.
    int character = 0;
    Rect rect;
    /// In pixels of the atlas, so it stays right when the atlas grows.
    Rect atlas;
    Color32 color;
    /// The colour comes from a tag in the text.
    bool isColorTagged = false;
    /// The letter's own: those in tags differ.
    float size = 0;
    float edge = 0.5f;
    /// How much the value changes from one pixel of the atlas to the next.
    float step = 0;
};

}  // namespace Engine
