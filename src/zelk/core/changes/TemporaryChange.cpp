/*
 * Restores inside Log::Guard, because an error that left the destructor would end the program.
 */
#include "zelk/core/changes/TemporaryChange.h"

#include "engine/base/Log.h"

namespace Zelk {

TemporaryChange::~TemporaryChange() {
    Log::Guard("The end of a temporary change", [this] { restore(); });
}

}  // namespace Zelk
