#pragma once

#include <cstdint>
#include <string_view>

namespace MasterData {

/// Reads MessagePack values one after the other. Texts and payloads are views into the bytes that were given.
/// Each function takes one value and throws a FormatError when another kind stands there or the bytes end.
class MessagePackReader {
public:
    enum class Kind : std::uint8_t { Nil, Flag, Integer, Number, Text, Bytes, Array, Map, Extension };
    struct Extension {
        std::int8_t type;
        std::string_view payload;
    };

    explicit MessagePackReader(std::string_view bytes) : bytes(bytes) {}

    bool IsAtEnd() const { return position == bytes.size(); }
    Kind NextKind() const;
    /// What has not been read yet.
    std::string_view Rest() const { return bytes.substr(position); }

    /// False when something else comes next, which then stays.
    bool TryReadNil();
    bool ReadFlag();
    /// Of any width, but it must fit.
    std::int32_t ReadInteger();
    std::string_view ReadText();
    std::string_view ReadBytes();
    /// The number of elements that follow; never more than there are bytes for.
    std::size_t ReadArrayHeader();
    /// The number of pairs that follow.
    std::size_t ReadMapHeader();
    Extension ReadExtension();
    /// Passes over one value with all that is in it.
    void Skip();

    [[noreturn]] void Fail(std::string_view what) const;

private:
    std::uint8_t Take();
    std::uint64_t TakeNumber(int width);
    std::string_view TakeBytes(std::size_t count);
    std::size_t CheckCount(std::uint64_t count, int bytesEach) const;

    std::string_view bytes;
    std::size_t position = 0;
};

}  // namespace MasterData
