/*
 * Puts a header character before the hexadecimal hash. The random and the copied header both go
 * through AddHeader, which stores the character and also hashes it at once, so its place among the
 * Add calls matters: a check has to repeat the same order.
 */
#include "zelk/core/numbers/HashStringCalculator.h"

#include "engine/base/Text.h"
#include "zelk/core/numbers/HashExt.h"
#include "zelk/core/numbers/RandExt.h"

namespace Zelk {

std::uint8_t HashStringCalculator::HeaderByte() const {
    return header == ":" ? 0 : std::uint8_t(*CodePoints(header).begin());
}

HashStringCalculator& HashStringCalculator::AddHeader(char32_t v) {
    if (v == U':') return *this;
    // A second header replaces the stored character, but the first one stays in the hash.
    header.clear();
    AppendCodePoint(header, v);
    // Only the low 8 bits are hashed, so U+0141 counts like U+0041.
    calc.Add(std::uint8_t(v));
    return *this;
}

HashStringCalculator& HashStringCalculator::AddRandomHeader() {
    static constexpr std::string_view chars =
        "0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ";
    return AddHeader(char32_t(RandExt::Choose(Xor128::Instance(), chars)));
}

HashStringCalculator& HashStringCalculator::AddSameHeader(std::string_view hash) {
    return hash.empty() ? *this : AddHeader(TakeCodePoint(hash));
}

std::string HashStringCalculator::FinishWithHeader() const {
    return header + HashExt::ToStringX(std::uint32_t(calc.Finish()));
}

}  // namespace Zelk
