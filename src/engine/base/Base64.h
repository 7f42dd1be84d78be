#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::string ToBase64(std::span<const std::uint8_t> bytes);
/// Throws a FormatError when the text is no Base64. Its length must be a multiple of four.
std::vector<std::uint8_t> FromBase64(std::string_view text);

}  // namespace Engine
