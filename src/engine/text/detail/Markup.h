#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/text/TextStyle.h"

namespace Engine::Detail {

/// A part of a text that looks the same.
struct TextRun {
    /// Index into the string; the run lasts to the next one's begin or the next tag.
    int begin = 0;
    int end = 0;
    float size = 0;
    Color32 color;
    int weight = 400;
    /// Distance of the base lines, or a multiple of the font's own when that is not given.
    float lineSpacing = 1;
    float lineHeight = 0;
};

/// Takes a text apart at its tags. Runs may be empty and at least one is there.
void ReadMarkup(std::u16string_view text, const TextStyle& style, float size, std::vector<TextRun>& runs);

}  // namespace Engine::Detail
