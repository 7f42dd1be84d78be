#pragma once

#include <string_view>

#include "engine/text/LineBreaks.h"

namespace Engine::Detail {

/// Takes no room and shows nothing: control characters, marks of direction, joiners.
bool IsInvisible(char32_t character);
/// A blank at which lines are wrapped; it then hangs over the line's end.
bool IsBlank(char16_t unit);
/// Stands for itself, as Japanese characters and symbols do, and is no part of a word.
bool IsWide(char16_t unit);
/// Belongs to the character before it: accents, voiced marks, variants, second halves of pairs.
bool ContinuesCharacter(char16_t before, char16_t unit);

/// U+FFFD for half a pair.
char32_t CodePointAt(std::u16string_view text, int index);

}  // namespace Engine::Detail
