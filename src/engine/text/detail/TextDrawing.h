#pragma once

#include <vector>

#include "engine/text/Fwd.h"
#include "engine/text/TextLayout.h"
#include "engine/text/detail/Typeface.h"

namespace Engine::Detail {

/// Finds the letters of a part of a layout, and draws into the atlas what that lacks.
class TextDrawing {
public:
    TextDrawing(Typeface& typeface, GlyphAtlas& atlas, const TextLayout& layout, const TextView& view,
                std::vector<TextGlyph>& glyphs)
        : typeface(typeface), atlas(atlas), layout(layout), view(view), glyphs(glyphs) {}

    void Draw();

private:
    void DrawLine(const TextLine& line);
    void DrawWord(const TextLayout::Word& word, const TextLine& line, int first, int end);
    void Add(const ShapedGlyph& glyph, int character, const TextRun& run, Vector2 place);

    Typeface& typeface;
    GlyphAtlas& atlas;
    const TextLayout& layout;
    const TextView& view;
    std::vector<TextGlyph>& glyphs;
};

}  // namespace Engine::Detail
