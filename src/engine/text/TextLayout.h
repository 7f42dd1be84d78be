#pragma once

#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Shapes.h"

namespace Engine {

/// One UTF-16 unit of the text. Tags are no characters; spaces and line feeds are, and a line feed belongs to
/// the line that it ends.
struct TextCharacter {
    /// Where it stands in the string.
    int index = 0;
    int line = 0;
    int page = 0;
    /// False where the text overflows and for other pages than the one that is drawn.
    bool isVisible = true;
    /// Left end, on the line's base line.
    Vector2 position;
    float advance = 0;
};

/// One letter to draw. Where the sampled value exceeds `edge`, the pixel lies within the letter; heavier
/// letters have a lower edge. See GlyphAtlas.
struct TextGlyph {
    /// Index into `characters`, never descending: the first letters up to some character are a text that is
    /// being revealed.
    int character = 0;
    Rect rect;
    /// In pixels of the atlas, so it stays right when the atlas grows.
    Rect atlas;
    Color32 color;
    float edge = 0.5f;
};

struct TextLine {
    /// Characters from `first` on.
    int first = 0;
    int count = 0;
    int page = 0;
    float left = 0;
    /// Without the spaces at which it was wrapped.
    float width = 0;
    float baseline = 0;
    /// Room above and below the base line.
    float ascent = 0;
    float descent = 0;
};

/// A text in its place. The origin is the top left corner of the bounds and y points up, so text within the
/// bounds has negative y. Each page begins at the top.
struct TextLayout {
    std::vector<TextCharacter> characters;
    std::vector<TextGlyph> glyphs;
    std::vector<TextLine> lines;
    int pageCount = 1;
    /// What the text takes up when no line is wider than the bounds; may be higher than they are.
    Vector2 preferredSize;
    /// The letter size in use; of interest after a best fit.
    float size = 0;
    /// When this is no longer GlyphAtlas::Evictions(), lay the text out again before drawing it.
    int evictions = 0;
};

}  // namespace Engine
