#pragma once

#include <cstdint>
#include <string>

#include "zelk/core/collections/ByteStream.h"

namespace Zelk {

/// The format version of a stored entry: what a record needs to know to read its older data.
struct SaveDataVersion {
    std::uint8_t MajorVersion = 0;
    std::uint8_t MinorVersion = 0;

    bool operator==(const SaveDataVersion&) const = default;
};

/// A number of bytes, which may be unknown.
class SaveDataLength {
public:
    SaveDataLength(std::int64_t length) : length(length) {}
    static SaveDataLength Unknown() { return -1; }

    std::int64_t BufferLength() const { return length; }
    bool UnknownLength() const { return length < 0; }
    bool operator==(const SaveDataLength&) const = default;

private:
    std::int64_t length;
};

/// Which shapes raw data gives without converting anything. Flags.
enum class SaveRawDataLowCostMethod { None = 0, GetString = 1, GetBinary = 2, GetStream = 4, CopyTo = 8 };

constexpr SaveRawDataLowCostMethod operator|(SaveRawDataLowCostMethod a, SaveRawDataLowCostMethod b) {
    return SaveRawDataLowCostMethod(int(a) | int(b));
}

/// Bytes on their way into the store or out of it, in the shape in which they were made: text, bytes or a
/// stream. The reader may ask for any shape; LowCostMethod tells which ones cost nothing. Texts are UTF-8.
/// One thread at a time.
class ISaveRawData {
public:
    virtual ~ISaveRawData() = default;

    virtual std::string GetStringData() = 0;
    virtual ByteRange GetBinaryData() = 0;
    /// Stands at the beginning of the data.
    virtual std::shared_ptr<ByteStream> GetStream() = 0;
    virtual void CopyTo(ByteStream& destination) = 0;
    /// May be more than there will be, as long as the bytes have not been made.
    virtual SaveDataLength DataLength() const = 0;
    virtual SaveRawDataLowCostMethod LowCostMethod() const = 0;
    /// Frees the content, before the object itself ends. May be called twice.
    virtual void Dispose() = 0;
};

struct IDisposableTrackable {
    virtual ~IDisposableTrackable() = default;
    virtual bool IsDisposed() const = 0;
};

}  // namespace Zelk
