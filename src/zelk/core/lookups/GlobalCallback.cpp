/*
 * Creates the one callback list at first use, so static marks can register in any order of
 * initialization.
 */
#include "zelk/core/lookups/GlobalCallback.h"

namespace Zelk {

std::vector<GlobalCallback<>>& GlobalCallbackMark::All() {
    static std::vector<GlobalCallback<>> all;
    return all;
}

}  // namespace Zelk
