/*
 * Finds the look of a character and the drawn width of a line in lists that were filled
 * beforehand.
 */
#include "engine/text/TextLayout.h"

#include <algorithm>

namespace Engine {

const TextRun& TextLayout::RunOf(int character) const {
    if (character >= int(characters.size())) return runs.back();
    int index = characters[character].index;
    // Runs ascend by begin and the first begins at 0, so one precedes the bound.
    return std::ranges::upper_bound(runs, index, {}, &TextRun::begin)[-1];
}

float TextLayout::ShownWidth(const TextLine& line) const {
    if (line.shown == 0) return 0;
    const TextCharacter& last = characters[line.first + line.shown - 1];
    return last.x + last.advance;
}

}  // namespace Engine
