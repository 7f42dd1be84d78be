/*
 * Builds the helpers of all streams on the virtual Read, Write and SetPosition, and implements the
 * stream in memory and the segment. Read may give fewer bytes than asked for, and 0 means the end,
 * which is what the loops here rely on. A segment keeps its own position beside that of its base,
 * and the two agree only while nobody else moves the base.
 */
#include "zelk/core/collections/ByteStream.h"

#include <algorithm>
#include <array>

#include "engine/base/Errors.h"

namespace Zelk {

std::int64_t ByteStream::Seek(std::int64_t offset, Origin origin) {
    // The offset is added from the end, too: with 10 bytes, -3 leads to 7.
    SetPosition(offset + (origin == Origin::Begin ? 0 : origin == Origin::Current ? Position() : Length()));
    return Position();
}

std::string ByteStream::ReadToEnd() {
    std::string bytes;
    std::array<char, 16384> part;
    while (std::size_t count = Read(part)) bytes.append(part.data(), count);
    return bytes;
}

void ByteStream::ReadExactly(std::span<char> buffer) {
    while (!buffer.empty()) {
        std::size_t count = Read(buffer);
        // Without this a stream that has ended would keep the loop running forever.
        if (count == 0) throw EndOfStreamError("The stream ends too early.");
        buffer = buffer.subspan(count);
    }
}

void ByteStream::CopyTo(ByteStream& destination) {
    std::array<char, 16384> part;
    while (std::size_t count = Read(part)) destination.Write({part.data(), count});
}

void MemoryStream::SetPosition(std::int64_t newPosition) {
    if (newPosition < 0) throw ArgumentOutOfRangeError("MemoryStream: the position must not be negative.");
    position = newPosition;
}

std::size_t MemoryStream::Read(std::span<char> buffer) {
    std::string_view bytes = View();
    // The position may lie beyond the end, where copy would throw.
    if (position >= std::int64_t(bytes.size())) return 0;
    std::size_t count = bytes.copy(buffer.data(), buffer.size(), std::size_t(position));
    position += std::int64_t(count);
    return count;
}

void MemoryStream::Write(std::string_view bytes) {
    RequireWritable();
    std::size_t start = std::size_t(position);
    // Writing inside keeps the length. A gap before the position becomes zeros: 2 bytes written at
    // 6 into 4 bytes make 8, with zeros at 4 and 5.
    if (written.size() < start + bytes.size()) written.resize(start + bytes.size());
    bytes.copy(written.data() + start, bytes.size());
    position += std::int64_t(bytes.size());
}

void MemoryStream::SetLength(std::int64_t length) {
    RequireWritable();
    if (length < 0) throw ArgumentOutOfRangeError("MemoryStream: the length must not be negative.");
    // The position stays, even when it is now beyond the end.
    written.resize(std::size_t(length));
}

void MemoryStream::RequireWritable() const {
    if (isReadOnly) throw NotSupportedError("MemoryStream: this one can only be read.");
}

// Does not move the base, which must already stand at newOffset + newPos unless SetPosition
// follows.
void StreamSegment::Reset(std::shared_ptr<ByteStream> newBase, std::int64_t newPos, std::int64_t newOffset,
                          std::int64_t newLength) {
    base = std::move(newBase);
    pos = newPos;
    offset = newOffset;
    length = newLength;
}

void StreamSegment::SetPosition(std::int64_t position) {
    pos = position;
    base->SetPosition(offset + pos);
}

std::size_t StreamSegment::Read(std::span<char> buffer) {
    if (pos >= length) return 0;
    // Stops at the segment's end: with length 10 and pos 7, a buffer of 16 gets at most 3 bytes.
    std::size_t count = base->Read(buffer.first(std::min(buffer.size(), std::size_t(length - pos))));
    pos += std::int64_t(count);
    return count;
}

void StreamSegment::Write(std::string_view bytes) {
    // Checked before the base is touched, so a refused write changes neither position.
    if (length - pos < std::int64_t(bytes.size())) throw IoError("Buffer Overflow");
    base->Write(bytes);
    pos += std::int64_t(bytes.size());
}

std::int64_t StreamSegment::Seek(std::int64_t distance, Origin origin) {
    // With offset 100 and length 10, 3 from the end gives pos 7 and places the base at 107.
    SetPosition(origin == Origin::Begin     ? distance
                : origin == Origin::Current ? pos + distance
                                            : length - distance);
    return pos;
}

void StreamSegment::SetLength(std::int64_t) {
    throw NotImplementedError("StreamSegment: its length is fixed.");
}

}  // namespace Zelk
