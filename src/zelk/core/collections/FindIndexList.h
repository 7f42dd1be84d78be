#pragma once

#include <cstdint>
#include <vector>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// Which of many numbered slots are in use, and which is free next. There are always 64 or a multiple. Used
/// by one thread at a time; an index beyond the end throws IndexOutOfRangeError.
class FindIndexList {
public:
    /// With at least that many slots. Slot 0 can be kept free for callers who need a number that means
    /// "nothing".
    explicit FindIndexList(int n = 0, bool notusezero = false) {
        Create(n);
        if (notusezero) SetIndex(0);
    }
    /// Begins anew, with all slots free.
    void Create(int n);
    /// Never shrinks.
    void Expand(int n);
    /// The next multiple of 64.
    static int Align(int n) { return (n + 63) & ~63; }
    int Number() const { return int(useIndexList.size()) * 64; }

    bool IsSet(int index) const { return WordOf(index) >> (index & 63) & 1; }
    void SetIndex(int index) { WordOf(index) |= 1ull << (index & 63); }
    void ResetIndex(int index) { WordOf(index) &= ~(1ull << (index & 63)); }
    bool IsAllZero() const;

    // These answer -1 when all slots are used.

    /// Near the last one that was found.
    int FindEmptyIndex();
    int FindEmptyIndexAndSet() { return SetFound(FindEmptyIndex()); }
    int FindRandomEmptyIndex();
    int FindRandomEmptyIndexAndSet() { return SetFound(FindRandomEmptyIndex()); }

private:
    std::uint64_t& WordOf(int index);
    std::uint64_t WordOf(int index) const { return const_cast<FindIndexList*>(this)->WordOf(index); }
    int SetFound(int index) {
        if (index >= 0) SetIndex(index);
        return index;
    }

    std::vector<std::uint64_t> useIndexList;  // One bit for each slot.
    int currentIndex = 0;                     // The word where the last search ended.
};

}  // namespace Zelk
