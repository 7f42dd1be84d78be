/*
 * Walks through an ogg file page by page, with PageSize telling where the next one begins.
 * FindOggDamage compares each page's sum and its place in the count; SetOggNumber changes the file
 * number in each page and renews its sum.
 */
#include "engine/audio/detail/OggPages.h"

#include <array>
#include <cstring>

namespace Engine {
namespace {

// Where things stand in the head of a page.
constexpr std::size_t flagsAt = 5, fileNumberAt = 14, pageNumberAt = 18, sumAt = 22, countAt = 26,
                      headSize = 27;
constexpr unsigned char isLast = 4;

// Each entry is what a top byte leaves behind after eight shifts, so that Sum can go by whole
// bytes. Entry 1 is 0x04c11db7 itself, as its bit falls out at the last shift.
constexpr std::array<std::uint32_t, 256> sumTable = [] {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t i = 0; i < 256; i++) {
        table[i] = i << 24;
        for (int bit = 0; bit < 8; bit++) table[i] = table[i] << 1 ^ (table[i] >> 31 ? 0x04c11db7 : 0);
    }
    return table;
}();

std::uint32_t ReadNumber(const char* from) {
    const auto* bytes = reinterpret_cast<const unsigned char*>(from);
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | std::uint32_t(bytes[3]) << 24;
}

void WriteNumber(char* to, std::uint32_t number) {
    for (int i = 0; i < 4; i++) to[i] = char(number >> 8 * i);
}

/// Of the page with its own place for the sum read as 0.
std::uint32_t Sum(const char* page, std::size_t size) {
    std::uint32_t sum = 0;
    for (std::size_t i = 0; i < size; i++) {
        // Below sumAt the unsigned difference wraps to a huge number, so one comparison picks just
        // bytes 22 to 25.
        unsigned char byte = i - sumAt < 4 ? 0 : page[i];
        sum = sum << 8 ^ sumTable[sum >> 24 ^ byte];
    }
    return sum;
}

/// 0 when no whole page stands there.
std::size_t PageSize(const std::string& bytes, std::size_t at) {
    // The position must not lie behind the end, or this would wrap.
    std::size_t left = bytes.size() - at;
    if (left < headSize || std::memcmp(&bytes[at], "OggS", 4) != 0) return 0;
    std::size_t count = std::uint8_t(bytes[at + countAt]);
    std::size_t size = headSize + count;
    if (left < size) return 0;
    // The head is followed by a list of lengths, then by the data. Lengths of 255 and 10 make a
    // page of 27 + 2 + 265 = 294 bytes.
    for (std::size_t i = 0; i < count; i++) size += std::uint8_t(bytes[at + headSize + i]);
    return left < size ? 0 : size;
}

}  // namespace

const char* FindOggDamage(const std::string& bytes) {
    bool hasEnd = false;
    std::uint32_t number = 0;
    for (std::size_t at = 0; at < bytes.size(); number++) {
        std::size_t size = PageSize(bytes, at);
        if (size == 0) return "it is cut off or damaged";
        const char* page = &bytes[at];
        if (Sum(page, size) != ReadNumber(page + sumAt)) return "a part of it is damaged";
        if (ReadNumber(page + pageNumberAt) != number) return "a part of it is missing";
        // Overwritten by each page, so the last one decides.
        hasEnd = page[flagsAt] & isLast;
        at += size;
    }
    return hasEnd ? nullptr : "its end is missing";
}

void SetOggNumber(std::string& bytes, std::uint32_t number) {
    for (std::size_t at = 0, size; at < bytes.size() && (size = PageSize(bytes, at)) != 0; at += size) {
        WriteNumber(&bytes[at + fileNumberAt], number);
        // Comes after the new number, which the sum covers.
        WriteNumber(&bytes[at + sumAt], Sum(&bytes[at], size));
    }
}

}  // namespace Engine
