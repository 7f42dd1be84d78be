#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Zelk {

/// Bytes that never change, shared by all copies: they can be handed to another thread or kept, and cost
/// nothing to copy.
class ByteRange {
public:
    ByteRange() = default;
    explicit ByteRange(std::string bytes)
        : ByteRange(std::make_shared<const std::string>(std::move(bytes))) {}
    explicit ByteRange(std::shared_ptr<const std::string> array) : array(std::move(array)) {
        if (this->array) bytes = *this->array;
    }

    /// No bytes were given, which differs from an empty range.
    bool IsNone() const { return !array; }
    std::size_t Count() const { return bytes.size(); }
    std::string_view View() const { return bytes; }
    /// A part of them. Throws std::out_of_range when it begins beyond the end.
    ByteRange Slice(std::size_t offset, std::size_t count = std::string_view::npos) const {
        ByteRange slice = *this;
        slice.bytes = bytes.substr(offset, count);
        return slice;
    }

private:
    std::shared_ptr<const std::string> array;
    std::string_view bytes;
};

}  // namespace Zelk
