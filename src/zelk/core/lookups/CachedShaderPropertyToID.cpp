/*
 * Returns the id and, on the first call only, logs an error if the name is empty.
 */
#include "zelk/core/lookups/CachedShaderPropertyToID.h"

#include <utility>

#include "engine/base/Log.h"

namespace Zelk {

PropertyId CachedShaderPropertyToID::Value() const {
    if (!std::exchange(isUsed, true) && Name().empty()) Log::Error("Invalid CachedShaderPropertyToID");
    return id;
}

}  // namespace Zelk
