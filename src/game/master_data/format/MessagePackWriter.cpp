/*
 * Turns nil, flags, whole numbers, texts, counts and extensions into MessagePack bytes at the end
 * of one string. A mark byte either holds a small value or length itself or tells how wide the
 * number after it is. Array and map headers give a count alone: the caller must then write that
 * many elements or pairs, as nothing here checks it.
 */
#include "game/master_data/format/MessagePackWriter.h"

#include <bit>
#include <limits>

#include "engine/base/Errors.h"

namespace MasterData {

// Refuses what 32 bits can't hold. Callers ask before they add a mark, so a refusal leaves the
// bytes unchanged.
static std::uint32_t CheckSize(std::size_t size) {
    if (size > std::numeric_limits<std::uint32_t>::max())
        throw Engine::ArgumentOutOfRangeError("MessagePackWriter: " + std::to_string(size) + " is too much.");
    return std::uint32_t(size);
}

// Highest byte first: 300 in two bytes is 0x01 0x2c.
void MessagePackWriter::AddNumber(std::uint32_t number, int width) {
    while (width-- > 0) Add(int(number >> (8 * width)));
}

void MessagePackWriter::WriteNil() { Add(0xc0); }
void MessagePackWriter::WriteFlag(bool value) { Add(value ? 0xc3 : 0xc2); }

void MessagePackWriter::WriteInteger(std::int32_t value) {
    auto number = std::uint32_t(value);
    if (value >= -32 && value < 0x80) return Add(value);
    int width = 4;
    if (value >= 0) {
        if (value < 0x10000) width = value < 0x100 ? 1 : 2;
        // Widths 1, 2 and 4 have 0, 1 and 2 trailing zero bits, which picks the mark: 200 becomes
        // 0xcc 0xc8.
        Add(0xcc + std::countr_zero(unsigned(width)));
    } else {
        if (value >= -0x8000) width = value >= -0x80 ? 1 : 2;
        Add(0xd0 + std::countr_zero(unsigned(width)));
    }
    AddNumber(number, width);
}

void MessagePackWriter::WriteFixedInteger(std::int32_t value) {
    Add(0xd2);
    AddNumber(std::uint32_t(value), 4);
}

void MessagePackWriter::WriteText(std::string_view text) {
    std::uint32_t size = CheckSize(text.size());
    if (size < 32) {
        Add(0xa0 + int(size));
    } else {
        int width = size < 0x100 ? 1 : size < 0x10000 ? 2 : 4;
        Add(0xd9 + std::countr_zero(unsigned(width)));
        AddNumber(size, width);
    }
    bytes += text;
}

void MessagePackWriter::WriteArrayHeader(std::size_t count) {
    std::uint32_t size = CheckSize(count);
    if (size < 16) return Add(0x90 + int(size));
    Add(size < 0x10000 ? 0xdc : 0xdd);
    AddNumber(size, size < 0x10000 ? 2 : 4);
}

void MessagePackWriter::WriteMapHeader(std::size_t count) {
    std::uint32_t size = CheckSize(count);
    if (size < 16) return Add(0x80 + int(size));
    Add(size < 0x10000 ? 0xde : 0xdf);
    AddNumber(size, size < 0x10000 ? 2 : 4);
}

void MessagePackWriter::WriteExtension(std::int8_t type, std::string_view payload) {
    std::uint32_t size = CheckSize(payload.size());
    // Payloads of 1, 2, 4, 8 or 16 bytes need no length. An empty one has no single bit and gets a
    // length of 0.
    if (std::has_single_bit(size) && size <= 16) {
        Add(0xd4 + std::countr_zero(size));
    } else {
        int width = size < 0x100 ? 1 : size < 0x10000 ? 2 : 4;
        Add(0xc7 + std::countr_zero(unsigned(width)));
        AddNumber(size, width);
    }
    Add(type);
    bytes += payload;
}

}  // namespace MasterData
