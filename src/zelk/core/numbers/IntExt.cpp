/*
 * Writes numbers for people, choosing ordinal endings and scaling byte counts in steps of 1024.
 */
#include "zelk/core/numbers/IntExt.h"

#include "engine/base/Text.h"

namespace Zelk::IntExt {

std::string_view GetOrdinalSuffix(int num) {
    // A tens digit of 1 wins over the last digit: 11, 12 and 113 get "th", while 21 gets "st".
    if (num % 100 / 10 == 1) return "th";
    switch (num % 10) {
        case 1:
            return "st";
        case 2:
            return "nd";
        case 3:
            return "rd";
        default:
            return "th";
    }
}

std::string ToDataSizeString(std::int64_t size) {
    std::int64_t unit = 1;
    std::string_view name = "B";
    for (std::string_view larger : {"KB", "MB", "GB"}) {
        if (size < unit * 1024) break;
        unit *= 1024;
        name = larger;
    }
    // Plain bytes and 100 units or more are cut to whole numbers; between them one decimal is
    // kept, so 1536 gives "1.5KB".
    bool isExact = unit == 1 || size >= unit * 100;
    return (isExact ? std::to_string(size / unit) : FixedText(double(size) / double(unit), 1)) +
           std::string(name);
}

}  // namespace Zelk::IntExt
