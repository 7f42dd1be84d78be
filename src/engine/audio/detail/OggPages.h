#pragma once

#include <cstdint>
#include <string>

namespace Engine {

/// Says what is wrong with the pages of an ogg file: one is missing, cut off or changed. Null when all is
/// well.
const char* FindOggDamage(const std::string& bytes);

/// Writers number their files at random; with a fixed number, equal sounds are equal files.
void SetOggNumber(std::string& bytes, std::uint32_t number);

}  // namespace Engine
