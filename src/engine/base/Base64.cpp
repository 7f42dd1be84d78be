#include "engine/base/Base64.h"

#include <algorithm>

#include "engine/base/Errors.h"

namespace Engine {

static constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

std::string ToBase64(std::span<const std::uint8_t> bytes) {
    std::string text;
    text.reserve((bytes.size() + 2) / 3 * 4);
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        std::size_t count = std::min<std::size_t>(3, bytes.size() - i);
        std::uint32_t bits = 0;
        for (std::size_t j = 0; j < 3; j++) bits = bits << 8 | (j < count ? bytes[i + j] : 0);
        for (std::size_t j = 0; j < 4; j++) text += j <= count ? digits[bits >> (18 - 6 * j) & 63] : '=';
    }
    return text;
}

std::vector<std::uint8_t> FromBase64(std::string_view text) {
    std::size_t padding = text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0;
    if (text.size() % 4 != 0) throw FormatError("Not base64: the length is no multiple of four");
    std::vector<std::uint8_t> bytes;
    bytes.reserve(text.size() / 4 * 3);
    std::uint32_t bits = 0;
    int count = 0;
    for (char letter : text.substr(0, text.size() - padding)) {
        std::size_t digit = digits.find(letter);
        if (digit == std::string_view::npos) throw FormatError("Not base64: a wrong character");
        bits = bits << 6 | std::uint32_t(digit);
        count += 6;
        if (count >= 8) bytes.push_back(std::uint8_t(bits >> (count -= 8)));
    }
    return bytes;
}

}  // namespace Engine
