#pragma once

#include "zelk/core/numbers/Xor128.h"

namespace Zelk::SceneUtil {

/// A number that is the same whenever the same scenes are loaded, in whatever order: so a scene always has
/// the same weather.
int SceneUniqueSeed();
Xor128 SceneUnique();

}  // namespace Zelk::SceneUtil
