/*
 * Packs MessagePack values with LZ4 and unpacks them from two layouts. A single block is an
 * extension holding the plain length and the packed bytes; several are an array whose first
 * element is an extension with all the lengths, followed by one byte string for each block.
 * Lengths are checked before memory is reserved for them, and each block must unpack to exactly
 * its length.
 */
#include "game/master_data/format/Lz4Blocks.h"

#include <lz4.h>

#include "engine/base/Errors.h"
#include "game/master_data/format/MessagePackReader.h"
#include "game/master_data/format/MessagePackWriter.h"

namespace MasterData {
namespace {

constexpr std::int8_t oneBlock = 99;
constexpr std::int8_t lengthsOfBlocks = 98;
constexpr std::size_t longestPlain = 63;
/// One byte of a block never stands for more.
constexpr std::size_t largestRatio = 255;

void CheckLength(const MessagePackReader& place, std::int32_t length, std::size_t blockSize) {
    // Dividing keeps the check free of overflow. For a block of 10 bytes a length of 2805 fails,
    // since 2805 / 255 = 11; 2600 still gives 10 and is left for Unpack to judge. The last test
    // keeps the size within the `int` that LZ4 takes.
    if (length < 0 || std::size_t(length) / largestRatio > blockSize || blockSize > LZ4_MAX_INPUT_SIZE)
        place.Fail("a block of " + std::to_string(blockSize) + " bytes cannot hold " +
                   std::to_string(length));
}

void Unpack(const MessagePackReader& place, std::string_view block, char* target, std::int32_t length) {
    if (LZ4_decompress_safe(block.data(), target, int(block.size()), length) != length)
        place.Fail("the packed block is damaged");
}

std::string ReadBlock(const MessagePackReader& place, std::string_view payload) {
    MessagePackReader inner(payload);
    std::int32_t length = inner.ReadInteger();
    CheckLength(place, length, inner.Rest().size());
    std::string plain(std::size_t(length), '\0');
    Unpack(place, inner.Rest(), plain.data(), length);
    return plain;
}

std::string ReadBlocks(MessagePackReader& reader, std::string_view lengths, std::size_t count) {
    std::string plain;
    MessagePackReader inner(lengths);
    for (; count > 0; count--) {
        std::int32_t length = inner.ReadInteger();
        std::string_view block = reader.ReadBytes();
        CheckLength(reader, length, block.size());
        std::size_t start = plain.size();
        plain.resize(start + std::size_t(length));
        Unpack(reader, block, plain.data() + start, length);
    }
    // Too few lengths have already failed in ReadInteger.
    if (!inner.IsAtEnd()) reader.Fail("there are more lengths than blocks");
    return plain;
}

}  // namespace

void Lz4Blocks::Write(MessagePackWriter& writer, std::string_view plain) {
    if (plain.size() <= longestPlain) return writer.WriteRaw(plain);
    if (plain.size() > LZ4_MAX_INPUT_SIZE)
        throw Engine::ArgumentOutOfRangeError("Lz4Blocks: " + std::to_string(plain.size()) +
                                              " bytes are too many.");
    MessagePackWriter payload;
    payload.WriteFixedInteger(std::int32_t(plain.size()));
    // With this much room the compression cannot run out of space, so its result needs no check.
    std::string block(std::size_t(LZ4_compressBound(int(plain.size()))), '\0');
    int size = LZ4_compress_default(plain.data(), block.data(), int(plain.size()), int(block.size()));
    payload.WriteRaw({block.data(), std::size_t(size)});
    writer.WriteExtension(oneBlock, payload.Bytes());
}

std::optional<std::string> Lz4Blocks::TryRead(MessagePackReader& reader) {
    using Kind = MessagePackReader::Kind;
    // All reading goes through a copy, so `reader` stays in front of the value until it is
    // unpacked and can still be asked for its kind below.
    MessagePackReader ahead = reader;
    std::size_t count = ahead.NextKind() == Kind::Array ? ahead.ReadArrayHeader() : 1;
    // The empty array is caught first, as whatever follows it is no part of it.
    if (count == 0 || ahead.NextKind() != Kind::Extension) return {};
    bool isArray = reader.NextKind() == Kind::Array;
    auto [type, payload] = ahead.ReadExtension();
    if (type != (isArray ? lengthsOfBlocks : oneBlock)) return {};
    std::string plain = isArray ? ReadBlocks(ahead, payload, count - 1) : ReadBlock(ahead, payload);
    reader = ahead;
    return plain;
}

}  // namespace MasterData
