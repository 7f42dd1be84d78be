#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <type_traits>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// The library's 32-bit hash of whatever is added to it, in that order. Stored files and seeds rely on its
/// results. A copy goes on by itself.
///
///     int hash = HashCalculator::Start().Add(slot).Add(name).Finish();
class HashCalculator {
public:
    static HashCalculator Start() { return {}; }
    HashCalculator& Reset() { return *this = {}; }

    /// A number, as its bytes in memory, the lowest first.
    template <class Number>
        requires std::is_arithmetic_v<Number>
    HashCalculator& Add(Number number) {
        return Add({reinterpret_cast<const std::uint8_t*>(&number), sizeof(number)});
    }
    /// Neither its length nor an end is added.
    HashCalculator& Add(std::string_view text) {
        return Add({reinterpret_cast<const std::uint8_t*>(text.data()), text.size()});
    }
    HashCalculator& Add(std::span<const std::uint8_t> bytes);
    /// Throws IndexOutOfRangeError when they are not there.
    HashCalculator& Add(std::span<const std::uint8_t> bytes, int offset, int count);

    /// The hash of all so far. More may follow.
    std::int32_t Finish() const;

private:
    std::uint32_t chain = 0;
    std::uint32_t chains = 9;  // All values that `chain` has had.
    std::uint32_t length = 0;
};

}  // namespace Zelk
