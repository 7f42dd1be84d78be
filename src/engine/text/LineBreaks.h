#pragma once

namespace Engine {

/// Whether a line may end between two characters: between most Japanese ones, but never before a comma, a
/// small kana or a closing bracket, and between others only behind a blank.
bool CanBreakBetween(char16_t before, char16_t after);

}  // namespace Engine
