#pragma once

#include "zelk/core/collections/ByteStream.h"
#include "zelk/core/collections/CircularBuffer.h"

namespace Zelk {

/// A queue of bytes between a writer and a reader, with room for so many. It has no places that one could go
/// to: what was read is gone.
class CircularStream final : public ByteStream {
public:
    explicit CircularStream(int bufferCapacity) : buffer(bufferCapacity) {}

    bool CanRead() const override { return true; }
    bool CanSeek() const override { return false; }
    bool CanWrite() const override { return true; }
    /// How many bytes wait for the reader.
    std::int64_t Length() const override { return buffer.Size(); }
    int Capacity() const { return buffer.Capacity(); }
    void SetCapacity(int capacity) { buffer.SetCapacity(capacity); }

    std::size_t Read(std::span<char> bytes) override { return std::size_t(buffer.Get(bytes)); }
    /// Throws ArgumentOutOfRangeError when there is no room for all of them, and takes none then.
    void Write(std::string_view bytes) override {
        if (std::int64_t(bytes.size()) > Capacity() - Length())
            throw ArgumentOutOfRangeError("Buffer is full.");
        (void)buffer.Put(std::span(bytes));
    }
    /// Throws InvalidOperationError when it is empty.
    std::uint8_t ReadByte() { return std::uint8_t(buffer.Get()); }
    void WriteByte(std::uint8_t value) { buffer.Put(char(value)); }

    const std::vector<char>& GetBuffer() const { return buffer.GetBuffer(); }
    std::vector<char> ToArray() const { return buffer.ToArray(); }

    // These throw a NotImplementedError.
    std::int64_t Position() const override { Fail(); }
    void SetPosition(std::int64_t) override { Fail(); }
    std::int64_t Seek(std::int64_t, Origin) override { Fail(); }
    void SetLength(std::int64_t) override { Fail(); }

private:
    [[noreturn]] static void Fail() {
        throw NotImplementedError("CircularStream: it can only be read and written from end to end.");
    }

    CircularBuffer<char> buffer;
};

}  // namespace Zelk
