#pragma once

#include <cstdint>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// Marsaglia's xorshift128: random numbers for a toy world, not for secrets. A copy goes on with the same
/// numbers by itself. RandExt makes ranges, shuffles and other draws of them.
struct Xor128Struct {
    std::uint32_t x = 123456789;
    std::uint32_t y = 362436069;
    std::uint32_t z = 521288629;
    std::uint32_t w = 88675123;

    std::uint32_t NextUInt() {
        std::uint32_t t = x ^ (x << 11);
        x = y;
        y = z;
        z = w;
        return w = w ^ (w >> 19) ^ t ^ (t >> 8);
    }
};

/// The same from a seed, which gives the same numbers on every machine and for ever: what a layout looks like
/// depends on it.
class Xor128 : public Xor128Struct {
public:
    explicit Xor128(std::int32_t seed) { SetSeed(seed); }
    /// Folds the seed to 32 bits; SetSeed uses all of them.
    explicit Xor128(std::int64_t seed) { SetSeed(std::int32_t(seed ^ (seed >> 32))); }
    /// Different each time.
    Xor128();

    void SetSeed(std::int32_t seed);
    void SetSeed(std::int64_t seed);

    /// Shared by all code that needs no seed of its own. Main thread only.
    static Xor128& Instance();
};

}  // namespace Zelk
