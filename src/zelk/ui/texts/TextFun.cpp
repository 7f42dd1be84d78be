#include "zelk/ui/texts/TextFun.h"

#include "engine/base/Text.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

static int Distance(std::u16string_view a, std::u16string_view b) {
    if (a.size() < b.size()) std::swap(a, b);
    // Wu, Manber, Myers and Miller's comparison in O(NP): for each diagonal of the table of both texts, how
    // far into the longer one p deletions lead.
    int longer = int(a.size()), shorter = int(b.size()), delta = longer - shorter;
    std::vector<int> farthest(std::size_t(longer + shorter + 3), -1);
    auto at = [&](int diagonal) -> int& { return farthest[std::size_t(diagonal + shorter + 1)]; };
    auto extend = [&](int k) {
        int y = std::max(at(k - 1) + 1, at(k + 1));
        while (y < longer && y - k < shorter && a[std::size_t(y)] == b[std::size_t(y - k)]) y++;
        at(k) = y;
    };
    for (int p = 0;; p++) {
        for (int k = -p; k < delta; k++) extend(k);
        for (int k = delta + p; k > delta; k--) extend(k);
        extend(delta);
        if (at(delta) == longer) return delta + p;
    }
}

int TextFun::EditDistance(std::string_view a, std::string_view b) { return Distance(ToUtf16(a), ToUtf16(b)); }

int TextFun::EditDistanceSearch(std::string_view text, std::string_view input) {
    std::u16string text16 = ToUtf16(text), input16 = ToUtf16(input);
    int distance = Distance(text16, input16);
    if (text16.find(input16) != std::u16string::npos) distance -= 16;
    return text16.size() < input16.size() ? distance + 1000 : distance;
}

}  // namespace Zelk
