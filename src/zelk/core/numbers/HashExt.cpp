/*
 * Turns bytes into hexadecimal and Base64 texts and back. Both hexadecimal writers go through
 * AppendHex, which puts the high half of a byte first. The URL forms wrap the standard Base64
 * functions, swapping two letters and dropping or restoring the padding.
 */
#include "zelk/core/numbers/HashExt.h"

#include <charconv>

#include "engine/base/Base64.h"
#include "engine/base/Errors.h"
#include "engine/base/Text.h"

namespace Zelk::HashExt {

namespace {

constexpr std::string_view hexDigits = "0123456789ABCDEF";

void AppendHex(std::string& text, std::uint8_t byte) {
    text += hexDigits[byte >> 4];
    text += hexDigits[byte & 15];
}

}  // namespace

std::string ToStringX(std::uint32_t v) {
    std::string text;
    // The highest byte comes first, so 0x1A gives "0000001A".
    for (int shift = 24; shift >= 0; shift -= 8) AppendHex(text, std::uint8_t(v >> shift));
    return text;
}

std::string BytesToHexString(std::span<const std::uint8_t> bytes) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (std::uint8_t byte : bytes) AppendHex(text, byte);
    return text;
}

std::vector<std::uint8_t> HexStringToBytes(std::string_view text) {
    std::vector<std::uint8_t> bytes(text.size() / 2);
    for (std::size_t i = 0; i < bytes.size(); i++) {
        const char* pair = text.data() + i * 2;
        // from_chars also succeeds after a single digit, as in "1G", so the end pointer is
        // compared to demand both.
        if (std::from_chars(pair, pair + 2, bytes[i], 16).ptr != pair + 2)
            throw FormatError(Format("Not hexadecimal: \"{0}\"", text.substr(i * 2, 2)));
    }
    return bytes;
}

std::string ToBase64String(std::span<const std::uint8_t> bytes) { return ToBase64(bytes); }

std::vector<std::uint8_t> FromBase64String(std::string_view text) { return FromBase64(text); }

std::string ToBase64URLString(std::span<const std::uint8_t> bytes) {
    std::string text = ToBase64String(bytes);
    // Without padding find returns npos, and the minimum then keeps the whole text.
    text.resize(std::min(text.size(), text.find('=')));
    for (char& letter : text) letter = letter == '/' ? '_' : letter == '+' ? '-' : letter;
    return text;
}

std::vector<std::uint8_t> FromBase64URLString(std::string_view text) {
    std::string standard(text);
    for (char& letter : standard) letter = letter == '_' ? '/' : letter == '-' ? '+' : letter;
    // Fills up to a multiple of 4: 6 letters get two signs, 7 get one. The outer remainder turns 4
    // into 0 for a length such as 8.
    standard.append((4 - standard.size() % 4) % 4, '=');
    return FromBase64String(standard);
}

}  // namespace Zelk::HashExt
