#pragma once

#include <string_view>
#include <vector>

#include "engine/text/TextLayout.h"

namespace Engine::Detail {

/// Takes a text apart at its tags. Runs may be empty and at least one is there.
void ReadMarkup(std::u16string_view text, const TextStyle& style, float size, std::vector<TextRun>& runs);

}  // namespace Engine::Detail
