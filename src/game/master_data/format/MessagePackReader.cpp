/*
 * Reads MessagePack values one after the other. NextKind looks at the mark at `position` without
 * moving; the Read methods check its kind, take the mark and then the content that it announces.
 * Each step forward is checked against the end of the data, so `position` never passes it. Texts
 * and bytes come back as views into the data and last no longer than it does.
 */
#include "game/master_data/format/MessagePackReader.h"

#include <limits>

#include "engine/base/Errors.h"

namespace MasterData {

using Kind = MessagePackReader::Kind;

namespace {

// The first byte of a value: its kind, and for small ones its content.
enum : std::uint8_t {
    // The low bits of FixMap, FixArray and FixText hold a size: 0x93 is a list of 3. Bytes8,
    // Text8, Array16 and their like begin a run with the wider forms right behind, so the distance
    // from them gives the width.
    FixMap = 0x80,
    FixArray = 0x90,
    FixText = 0xa0,
    Nil = 0xc0,
    False = 0xc2,
    True = 0xc3,
    Bytes8 = 0xc4,
    Extension8 = 0xc7,
    Float32 = 0xca,
    Float64 = 0xcb,
    Unsigned8 = 0xcc,
    Signed8 = 0xd0,
    FixExtension1 = 0xd4,
    Text8 = 0xd9,
    Array16 = 0xdc,
    Map16 = 0xde,
    SmallestNegative = 0xe0,
};

Kind KindOf(std::uint8_t mark) {
    if (mark < FixMap || mark >= SmallestNegative) return Kind::Integer;
    if (mark < FixArray) return Kind::Map;
    if (mark < FixText) return Kind::Array;
    if (mark < Nil) return Kind::Text;
    // From here the ranges are tested from the top down, so the order counts: 0xda is below
    // Array16 but not below Text8, hence a text. 0xc1 would come out as a flag, which is why
    // NextKind refuses it before.
    if (mark >= Map16) return Kind::Map;
    if (mark >= Array16) return Kind::Array;
    if (mark >= Text8) return Kind::Text;
    if (mark >= FixExtension1) return Kind::Extension;
    if (mark >= Unsigned8) return Kind::Integer;
    if (mark >= Float32) return Kind::Number;
    if (mark >= Extension8) return Kind::Extension;
    if (mark >= Bytes8) return Kind::Bytes;
    return mark == Nil ? Kind::Nil : Kind::Flag;
}

}  // namespace

void MessagePackReader::Fail(std::string_view what) const {
    throw Engine::FormatError("At byte " + std::to_string(position) + ": " + std::string(what));
}

Kind MessagePackReader::NextKind() const {
    if (IsAtEnd()) Fail("the data breaks off");
    auto mark = std::uint8_t(bytes[position]);
    if (mark == 0xc1) Fail("no value begins with the byte c1");
    return KindOf(mark);
}

std::uint8_t MessagePackReader::Take() {
    if (IsAtEnd()) Fail("the data breaks off");
    return std::uint8_t(bytes[position++]);
}

std::uint64_t MessagePackReader::TakeNumber(int width) {
    std::uint64_t number = 0;
    for (char byte : TakeBytes(std::size_t(width))) number = number << 8 | std::uint8_t(byte);
    return number;
}

std::string_view MessagePackReader::TakeBytes(std::size_t count) {
    // Compared with what is left, as `position + count` could wrap around.
    if (count > bytes.size() - position) Fail("the data breaks off");
    position += count;
    return bytes.substr(position - count, count);
}

std::size_t MessagePackReader::CheckCount(std::uint64_t count, int bytesEach) const {
    // Each value takes at least one byte and a map entry two, so 5 remaining bytes allow 2
    // entries. A damaged count is stopped here before a caller can reserve memory by it.
    if (count > (bytes.size() - position) / std::size_t(bytesEach))
        Fail("there cannot be " + std::to_string(count) + " values in the rest of the data");
    return std::size_t(count);
}

bool MessagePackReader::TryReadNil() {
    if (NextKind() != Kind::Nil) return false;
    position++;
    return true;
}

bool MessagePackReader::ReadFlag() {
    if (NextKind() != Kind::Flag) Fail("true or false is wanted here");
    return Take() == True;
}

std::int32_t MessagePackReader::ReadInteger() {
    if (NextKind() != Kind::Integer) Fail("a whole number is wanted here");
    std::size_t start = position;
    std::uint8_t mark = Take();
    // Small numbers are their own mark: 0x05 is 5, 0xff is -1, 0xe0 is -32.
    if (mark < FixMap || mark >= SmallestNegative) return std::int8_t(mark);

    bool isSigned = mark >= Signed8;
    int width = 1 << (mark - (isSigned ? Signed8 : Unsigned8));
    std::uint64_t number = TakeNumber(width);
    std::int64_t value = std::int64_t(number);
    if (isSigned) {
        // Moves the sign bit to the top and back: for the single byte fe the shifts by 56 give -2,
        // not 254.
        int unused = 64 - 8 * width;
        value = std::int64_t(number << unused) >> unused;
    }
    using Limits = std::numeric_limits<std::int32_t>;
    // An unsigned number of 2^63 or more turns negative in `value`; 2^64 - 1 would pass as -1
    // without the last test.
    if (value < Limits::min() || value > Limits::max() || (!isSigned && value < 0)) {
        position = start;
        Fail("the number does not fit into 32 bits");
    }
    return std::int32_t(value);
}

std::string_view MessagePackReader::ReadText() {
    if (NextKind() != Kind::Text) Fail("a text is wanted here");
    std::uint8_t mark = Take();
    return TakeBytes(mark < Nil ? mark - FixText : TakeNumber(1 << (mark - Text8)));
}

std::string_view MessagePackReader::ReadBytes() {
    if (NextKind() != Kind::Bytes) Fail("bytes are wanted here");
    return TakeBytes(TakeNumber(1 << (Take() - Bytes8)));
}

std::size_t MessagePackReader::ReadArrayHeader() {
    if (NextKind() != Kind::Array) Fail("a list is wanted here");
    std::uint8_t mark = Take();
    return CheckCount(mark < FixText ? mark - FixArray : TakeNumber(2 << (mark - Array16)), 1);
}

std::size_t MessagePackReader::ReadMapHeader() {
    if (NextKind() != Kind::Map) Fail("a map is wanted here");
    std::uint8_t mark = Take();
    return CheckCount(mark < FixArray ? mark - FixMap : TakeNumber(2 << (mark - Map16)), 2);
}

MessagePackReader::Extension MessagePackReader::ReadExtension() {
    if (NextKind() != Kind::Extension) Fail("an extension is wanted here");
    std::uint8_t mark = Take();
    // The marks d4 to d8 mean 1, 2, 4, 8 and 16 bytes; c7 to c9 give the width of a size that
    // follows. The type byte comes after the size and is not counted in it.
    std::size_t size =
        mark >= FixExtension1 ? 1 << (mark - FixExtension1) : TakeNumber(1 << (mark - Extension8));
    auto type = std::int8_t(Take());
    return {type, TakeBytes(size)};
}

void MessagePackReader::Skip() {
    // Counted, since nested values could be deeper than the stack.
    for (std::size_t left = 1; left > 0; left--) {
        switch (NextKind()) {
            case Kind::Nil:
            case Kind::Flag:
                Take();
                break;
            case Kind::Integer: {
                std::uint8_t mark = Take();
                // Skips by width and not through ReadInteger, which would refuse numbers beyond 32
                // bits.
                if (mark >= FixMap && mark < SmallestNegative)
                    TakeBytes(1 << (mark - (mark >= Signed8 ? Signed8 : Unsigned8)));
                break;
            }
            case Kind::Number:
                TakeBytes(Take() == Float32 ? 4 : 8);
                break;
            case Kind::Text:
                ReadText();
                break;
            case Kind::Bytes:
                ReadBytes();
                break;
            case Kind::Extension:
                ReadExtension();
                break;
            case Kind::Array:
                // The list itself is counted until `left--`, so its elements are simply added: for
                // [1, [2]] `left` runs 1, 2, 1, 1, 0.
                left += ReadArrayHeader();
                break;
            case Kind::Map:
                left += 2 * ReadMapHeader();
                break;
        }
    }
}

}  // namespace MasterData
