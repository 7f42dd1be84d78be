/*
 * Runs restore on destruction and logs its exceptions, since a destructor that throws ends the
 * program.
 */
#include "core/TemporaryChange.h"

#include "engine/base/Log.h"

namespace Zelk {

TemporaryChange::~TemporaryChange() {
    try {
        restore();
    } catch (...) {
        Log::Exception(std::current_exception(), "The end of a temporary change");
    }
}

}  // namespace Zelk
