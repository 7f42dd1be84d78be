#pragma once

#include <string>
#include <vector>

#include "zelk/core/numbers/HashCalculator.h"

namespace Zelk {

/// Hashes in one call, and bytes as texts. What is no such text throws a FormatError.
namespace HashExt {

/// The hash of a number, a text or bytes alone.
template <class Data>
std::int32_t GetSimpleHashCode(const Data& data) {
    return HashCalculator::Start().Add(data).Finish();
}

/// Eight capital digits.
std::string ToStringX(std::uint32_t v);
/// Two capital digits for each byte.
std::string BytesToHexString(std::span<const std::uint8_t> bytes);
/// Capital or small. A last digit without a partner is left out.
std::vector<std::uint8_t> HexStringToBytes(std::string_view text);

std::string ToBase64String(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> FromBase64String(std::string_view text);
/// For links and file names: with "-" and "_", without "=" at the end.
std::string ToBase64URLString(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> FromBase64URLString(std::string_view text);

}  // namespace HashExt

}  // namespace Zelk
