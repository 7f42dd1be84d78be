#pragma once

#include <string_view>
#include <vector>

#include "engine/text/TextLayout.h"
#include "engine/text/detail/Typeface.h"

namespace Engine::Detail {

/// Places one text: reads and measures its words, then breaks lines over their widths, which is quick enough
/// to be tried at several sizes. Words and lines that the layout has from a former text are kept as far as
/// both texts begin alike.
class TextFlow {
public:
    TextFlow(Typeface& typeface, TextLayout& layout) : typeface(typeface), layout(layout) {}

    void Place(std::u16string_view text, const TextStyle& style, Vector2 bounds);

private:
    /// Returns how many characters are as they were.
    int Read(std::u16string_view text, float size);
    void ReadRun(int run, int from);
    /// The word's characters are there, from the given one on, but for their widths.
    void Measure(std::u16string_view word, int first, float size);

    void FindBestFit();
    void BreakLines(float width, int keptCharacters = 0);
    void AddLine(int first, int end, bool isWrapped);
    void StackLines(float height);
    /// Returns how many lines are left.
    int ShortenLines();
    void Shorten(TextLine& line);
    void AlignLines(int count);
    void HideLines();

    char16_t UnitOf(int character) const { return layout.text[layout.characters[character].index]; }
    /// With its ellipsis.
    float ShownWidth(const TextLine& line);

    Typeface& typeface;
    TextLayout& layout;
    bool isWordBroken = false;
};

}  // namespace Engine::Detail
