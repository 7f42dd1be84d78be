/*
 * Lays out, measures and draws text with one font by lending its typeface, spare layout and atlas
 * to short-lived helpers. Layouts refer to nothing in the atlas until Draw is called with them. A
 * static loader makes fonts from the matching asset files.
 */
#include "engine/text/Font.h"

#include "engine/assets/Assets.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/detail/TextDrawing.h"
#include "engine/text/detail/TextFlow.h"

namespace Engine {

struct Font::Parts {
    explicit Parts(const std::string& path) : typeface(path) {}

    Detail::Typeface typeface;
    TextLayout measured;
    GlyphAtlas atlas;
};

const Type<Font> Font::type{"Font", Object::type};

static const AssetLoader loader(TypeOf<Font>(), {"fonts/*.ttf", "fonts/*.otf"},
                                [](const AssetFile& file) { return New<Font>(file.path); });

Font::Font(const std::string& path) : parts(std::make_unique<Parts>(path)) {}
// Defined here because unique_ptr can only delete Parts where its definition is known.
Font::~Font() = default;

// The former layout is taken by value and filled in place, so moving it in avoids a copy.
TextLayout Font::Layout(std::u16string_view text, const TextStyle& style, Vector2 bounds, TextLayout former) {
    Detail::TextFlow(parts->typeface, former).Place(text, style, bounds);
    return former;
}

const TextLayout& Font::Measure(std::u16string_view text, const TextStyle& style, Vector2 bounds) {
    Detail::TextFlow(parts->typeface, parts->measured).Place(text, style, bounds);
    return parts->measured;
}

void Font::Draw(const TextLayout& layout, std::vector<TextGlyph>& glyphs, const TextView& view) {
    Detail::TextDrawing(parts->typeface, parts->atlas, layout, view, glyphs).Draw();
}

const GlyphAtlas& Font::Atlas() const { return parts->atlas; }

}  // namespace Engine
