/*
 * Hashes bytes into three running values: chain depends on the bytes and their order, chains is
 * the xor of 9 with each value of chain, and length counts the bytes. The state moves on byte by
 * byte, so splitting the same bytes over several calls does not change the result. Finish mixes
 * copies of the three and leaves the state as it is.
 */
#include "zelk/core/numbers/HashCalculator.h"

#include <bit>

#include "engine/base/Errors.h"

namespace Zelk {

static_assert(std::endian::native == std::endian::little, "Numbers are added with their lowest byte first.");

namespace {

// The steps and numbers of Murmur3, 32 bits.
constexpr std::uint32_t factor1 = 0xCC9E2D51;
constexpr std::uint32_t factor2 = 0x1B873593;

std::uint32_t Mur(std::uint32_t a, std::uint32_t h) {
    h ^= std::rotl(a * factor1, 15) * factor2;
    return std::rotl(h, 13) * 5 + 0xE6546B64;
}

std::uint32_t Fmix(std::uint32_t h) {
    h = (h ^ (h >> 16)) * 0x85EBCA6B;
    h = (h ^ (h >> 13)) * 0xC2B2AE35;
    return h ^ (h >> 16);
}

}  // namespace

HashCalculator& HashCalculator::Add(std::span<const std::uint8_t> bytes) {
    for (std::uint8_t byte : bytes) {
        chain = chain * factor1 + byte;
        chains ^= chain;
    }
    // A leading zero byte leaves chain at 0 and chains at 9, so only the length tells it from no
    // input.
    length += std::uint32_t(bytes.size());
    return *this;
}

HashCalculator& HashCalculator::Add(std::span<const std::uint8_t> bytes, int offset, int count) {
    // The signs are tested first, since a negative int would become a huge size_t. Adding after
    // the casts keeps two large ints from overflowing.
    if (offset < 0 || count < 0 || std::size_t(offset) + std::size_t(count) > bytes.size())
        throw IndexOutOfRangeError("HashCalculator::Add: bytes beyond the end");
    return Add(bytes.subspan(std::size_t(offset), std::size_t(count)));
}

std::int32_t HashCalculator::Finish() const { return std::int32_t(Fmix(Mur(chain, Mur(length, chains)))); }

}  // namespace Zelk
