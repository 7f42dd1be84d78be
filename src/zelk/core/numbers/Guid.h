#pragma once

#include <string>

#include "zelk/core/Fwd.h"

namespace Zelk {

/// A name that nothing else has: 32 hexadecimal digits.
std::string NewGuid();

}  // namespace Zelk
