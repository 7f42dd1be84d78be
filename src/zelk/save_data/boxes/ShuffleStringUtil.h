#pragma once

#include <bit>
#include <span>
#include <string>
#include <string_view>

#include "zelk/core/numbers/RandExt.h"

namespace Zelk {

/// Scrambles texts: the same letters in another order, which depends only on their number and on a code. No
/// cipher; it names the files of the store. Letters are UTF-16 units, so half of a rare character may come to
/// stand alone; such texts go through these functions unharmed. Any thread.
namespace ShuffleStringUtil {

inline std::uint32_t RotL(std::uint32_t value, int count) { return std::rotl(value, count); }
Xor128Struct MakeRand(std::int32_t code, std::int32_t seed);

template <class T>
void Shuffle(T* array, int length, Xor128Struct rand) {
    RandExt::Shuffle(rand, std::span(array, std::size_t(length)));
}

std::string ShuffleString(std::string_view str, std::int32_t code);
/// What ShuffleString was given.
std::string UnshuffleString(std::string_view str, std::int32_t code);

}  // namespace ShuffleStringUtil

}  // namespace Zelk
