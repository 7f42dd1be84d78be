#pragma once

#include <string_view>
#include <vector>

#include "engine/text/Fwd.h"
#include "engine/text/TextLayout.h"
#include "engine/text/detail/Markup.h"
#include "engine/text/detail/Typeface.h"

namespace Engine::Detail {

/// Places texts: reads and shapes one, then breaks lines over its widths, which is quick enough to be tried
/// at several sizes. Keeps its memory from text to text.
class TextFlow {
public:
    explicit TextFlow(Typeface& typeface) : typeface(typeface) {}

    /// Without an atlas there will be no glyphs.
    TextLayout Place(std::u16string_view text, const TextStyle& style, Vector2 bounds, GlyphAtlas* atlas,
                     TextLayout former);

private:
    struct Character {
        int index;
        int run;
        float advance = 0;
        /// A line may end before it.
        bool isBreakable = false;
        bool isBlank = false;
        bool isLineFeed = false;
        bool continuesCharacter = false;
    };
    struct Letter {
        int character;
        std::uint32_t glyph;
        /// From the character's place.
        Vector2 offset;
    };
    struct Ellipsis {
        int line;
        /// The first one that it hides.
        int character;
        int run;
        /// From the line's left end.
        float x;
    };

    void Read(std::u16string_view text);
    void ReadRun(std::u16string_view text, int run);
    /// The word's characters are there, from the given one on, but for their widths.
    void AddWord(std::u16string_view word, int first, float stretch);

    void FindBestFit(Vector2 bounds);
    void BreakLines(float width);
    void AddLine(int first, int end, bool isWrapped);
    void StackLines(float height);
    void ShortenLines(Vector2 bounds);
    void Shorten(int line, float width);
    void AlignLines(Vector2 bounds);
    void PlaceCharacters(Vector2 bounds);

    void AddGlyphs(GlyphAtlas& atlas, Vector2 bounds);
    void AddGlyph(GlyphAtlas& atlas, std::uint32_t glyph, int character, int run, Vector2 place);

    Typeface& typeface;
    TextStyle style;
    TextLayout layout;
    std::vector<TextRun> runs;
    std::vector<Character> characters;
    std::vector<Letter> letters;
    std::vector<Ellipsis> ellipses;
    int shownLines = 0;
    bool isWordBroken = false;
};

}  // namespace Engine::Detail
