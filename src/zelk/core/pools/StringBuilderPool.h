#pragma once

#include <string>

#include "zelk/core/pools/PoolCore.h"

namespace Zelk {

/// Texts that are put together for a moment.
using StringBuilderPool = PoolCore<std::string>;

}  // namespace Zelk
