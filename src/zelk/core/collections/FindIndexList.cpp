#include "zelk/core/collections/FindIndexList.h"

#include <algorithm>
#include <bit>

#include "zelk/core/numbers/RandExt.h"

namespace Zelk {

void FindIndexList::Create(int n) {
    useIndexList.assign(std::size_t(Align(n) / 64), 0);
    currentIndex = 0;
}

void FindIndexList::Expand(int n) {
    if (n > Number()) useIndexList.resize(std::size_t(Align(n) / 64));
}

bool FindIndexList::IsAllZero() const {
    return std::ranges::all_of(useIndexList, [](std::uint64_t word) { return word == 0; });
}

std::uint64_t& FindIndexList::WordOf(int index) {
    if (index < 0 || index >= Number()) throw IndexOutOfRangeError("FindIndexList: there is no such slot");
    return useIndexList[std::size_t(index / 64)];
}

int FindIndexList::FindEmptyIndex() {
    int count = int(useIndexList.size());
    for (int attempt = 0; count > 0 && attempt < count + 2; attempt++) {
        // Where the last one was, next to it, then from the beginning.
        int word = attempt < 2 ? (currentIndex + attempt) % count : attempt - 2;
        int bit = std::countr_one(useIndexList[std::size_t(word)]);
        if (bit == 64) continue;
        currentIndex = word;
        return word * 64 + bit;
    }
    return -1;
}

int FindIndexList::FindRandomEmptyIndex() {
    if (useIndexList.empty()) return -1;
    for (int attempt = 0; attempt < 8; attempt++) {
        int index = RandExt::Range(Xor128::Instance(), Number());
        if (!IsSet(index)) return index;
    }
    return FindEmptyIndex();
}

}  // namespace Zelk
