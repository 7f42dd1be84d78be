#pragma once

#include <cstdint>
#include <span>

#include "zelk/core/Fwd.h"
#include "zelk/core/collections/ByteRange.h"

namespace Zelk {

/// Bytes that are read or written one after the other. Not locked.
class ByteStream {
public:
    enum class Origin { Begin, Current, End };

    ByteStream() = default;
    ByteStream(const ByteStream&) = delete;
    virtual ~ByteStream() = default;

    virtual bool CanRead() const = 0;
    virtual bool CanSeek() const = 0;
    virtual bool CanWrite() const = 0;
    virtual std::int64_t Length() const = 0;
    virtual std::int64_t Position() const = 0;
    virtual void SetPosition(std::int64_t position) = 0;

    /// The number of bytes that were read: 0 at the end.
    virtual std::size_t Read(std::span<char> buffer) = 0;
    virtual void Write(std::string_view bytes) = 0;
    /// The new position.
    virtual std::int64_t Seek(std::int64_t offset, Origin origin);
    virtual void SetLength(std::int64_t length) = 0;
    virtual void Flush() {}
    virtual void Close() {}

    /// All from the present position on.
    std::string ReadToEnd();
    /// Throws EndOfStreamError when there are fewer bytes.
    void ReadExactly(std::span<char> buffer);
    void CopyTo(ByteStream& destination);
};

/// A stream in memory: one that grows as it is written, or one that reads given bytes.
class MemoryStream final : public ByteStream {
public:
    MemoryStream() = default;
    explicit MemoryStream(ByteRange bytes) : given(std::move(bytes)), isReadOnly(true) {}

    bool CanRead() const override { return true; }
    bool CanSeek() const override { return true; }
    bool CanWrite() const override { return !isReadOnly; }
    std::int64_t Length() const override { return std::int64_t(View().size()); }
    std::int64_t Position() const override { return position; }
    void SetPosition(std::int64_t newPosition) override;
    std::size_t Read(std::span<char> buffer) override;
    void Write(std::string_view bytes) override;
    void SetLength(std::int64_t length) override;

    std::string_view View() const { return isReadOnly ? given.View() : std::string_view(written); }

private:
    void RequireWritable() const;

    ByteRange given;
    std::string written;
    bool isReadOnly = false;
    std::int64_t position = 0;
};

/// A range of another stream as a stream of its own. It reads and writes at the other stream's position, so
/// place that one whenever you place this one.
class StreamSegment final : public ByteStream {
public:
    StreamSegment(std::shared_ptr<ByteStream> newBase, std::int64_t pos, std::int64_t offset,
                  std::int64_t length) {
        Reset(std::move(newBase), pos, offset, length);
    }
    void Reset(std::shared_ptr<ByteStream> newBase, std::int64_t pos, std::int64_t offset,
               std::int64_t length);
    const std::shared_ptr<ByteStream>& BaseStream() const { return base; }

    bool CanRead() const override { return pos < length; }
    bool CanSeek() const override { return base->CanSeek(); }
    bool CanWrite() const override { return pos < length; }
    std::int64_t Length() const override { return length; }
    std::int64_t Position() const override { return pos; }
    void SetPosition(std::int64_t position) override;
    std::size_t Read(std::span<char> buffer) override;
    /// Nothing is written when not all of it fits.
    void Write(std::string_view bytes) override;
    /// From the end it counts backwards: 3 leads to the third byte before the end.
    std::int64_t Seek(std::int64_t offset, Origin origin) override;
    void SetLength(std::int64_t length) override;

private:
    std::shared_ptr<ByteStream> base;
    std::int64_t pos = 0;
    std::int64_t offset = 0;
    std::int64_t length = 0;
};

/// Wraps a stream for a callee that closes what it is given: the wrapped stream stays open.
class NotDisposeStream final : public ByteStream {
public:
    explicit NotDisposeStream(std::shared_ptr<ByteStream> baseStream) : baseStream(std::move(baseStream)) {}

    bool CanRead() const override { return baseStream->CanRead(); }
    bool CanSeek() const override { return baseStream->CanSeek(); }
    bool CanWrite() const override { return baseStream->CanWrite(); }
    std::int64_t Length() const override { return baseStream->Length(); }
    std::int64_t Position() const override { return baseStream->Position(); }
    void SetPosition(std::int64_t position) override { baseStream->SetPosition(position); }
    std::size_t Read(std::span<char> buffer) override { return baseStream->Read(buffer); }
    void Write(std::string_view bytes) override { baseStream->Write(bytes); }
    std::int64_t Seek(std::int64_t offset, Origin origin) override {
        return baseStream->Seek(offset, origin);
    }
    void SetLength(std::int64_t length) override { baseStream->SetLength(length); }
    void Flush() override { baseStream->Flush(); }

private:
    std::shared_ptr<ByteStream> baseStream;
};

}  // namespace Zelk
