#pragma once

#include "zelk/core/numbers/HashExt.h"
#include "zelk/core/numbers/HashStringCalculator.h"

/// The earlier names of the hashes, which give the same results.
namespace Zelk::Old {

using Zelk::HashCalculator;
using Zelk::HashStringCalculator;
namespace HashExt = Zelk::HashExt;

}  // namespace Zelk::Old
