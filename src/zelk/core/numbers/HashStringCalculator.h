#pragma once

#include <string>

#include "zelk/core/numbers/HashCalculator.h"

namespace Zelk {

/// A hash as a short text: one character, which is ":" or a header, and eight digits. Equal data under
/// different headers has different texts. To check a text, calculate it again under the same header.
class HashStringCalculator {
public:
    static HashStringCalculator Start() { return {}; }
    HashStringCalculator& Reset() { return *this = {}; }

    const std::string& Header() const { return header; }
    /// 0 without a header.
    std::uint8_t HeaderByte() const;

    // A header is added to the hash, too. A colon means no header and changes nothing.

    HashStringCalculator& AddHeader(char32_t v);
    HashStringCalculator& AddRandomHeader();
    /// With the header of an existing text.
    HashStringCalculator& AddSameHeader(std::string_view hash);

    /// Whatever a HashCalculator takes.
    template <class... Data>
    HashStringCalculator& Add(const Data&... data) {
        calc.Add(data...);
        return *this;
    }

    std::string FinishWithHeader() const;

private:
    std::string header = ":";
    HashCalculator calc;
};

}  // namespace Zelk
