/*
 * Seeds the generator by mixing the seed into fixed start values, and holds the shared instance
 * that seeds the others.
 */
#include "zelk/core/numbers/Xor128.h"

#include <bit>

#include "engine/base/Time.h"
#include "zelk/core/numbers/RandExt.h"

namespace Zelk {

// The draw advances the shared generator, so two made in the same tick still get different seeds.
Xor128::Xor128() { SetSeed(RandExt::NextInt(Instance()) ^ std::int32_t(Clock::Current().UtcTicks())); }

void Xor128::SetSeed(std::int32_t seed) {
    auto bits = std::uint32_t(seed);
    constexpr Xor128Struct start;
    // Zero just for the seed 123456789, and then y is not, so the state cannot become all zeros,
    // from which NextUInt would yield zeros for ever.
    x = bits ^ start.x;
    y = std::rotl(bits, 11) ^ start.y;
    z = std::rotl(bits, 5) ^ start.z;
    w = std::rotl(bits, 23) ^ start.w;
}

void Xor128::SetSeed(std::int64_t seed) {
    auto bits = std::uint64_t(seed);
    constexpr Xor128Struct start;
    x = std::uint32_t(bits) ^ start.x;
    y = std::uint32_t(std::rotl(bits, 31)) ^ start.y;
    z = std::uint32_t(std::rotl(bits, 7)) ^ start.z;
    w = std::uint32_t(bits >> 17) ^ start.w;
}

Xor128& Xor128::Instance() {
    // Passes a seed, because the default constructor would call Instance again.
    static Xor128 instance(Clock::Current().UtcTicks());
    return instance;
}

}  // namespace Zelk
