#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace MasterData {

/// Writes MessagePack values one after the other, each in its shortest form.
class MessagePackWriter {
public:
    const std::string& Bytes() const { return bytes; }

    void WriteNil();
    void WriteFlag(bool value);
    void WriteInteger(std::int32_t value);
    /// Always five bytes, so that the place can be known before the number.
    void WriteFixedInteger(std::int32_t value);
    void WriteText(std::string_view text);
    void WriteArrayHeader(std::size_t count);
    void WriteMapHeader(std::size_t count);
    void WriteExtension(std::int8_t type, std::string_view payload);
    /// Something that is MessagePack already.
    void WriteRaw(std::string_view values) { bytes += values; }

private:
    void Add(int mark) { bytes += char(mark); }
    void AddNumber(std::uint32_t number, int width);

    std::string bytes;
};

}  // namespace MasterData
