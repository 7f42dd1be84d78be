#pragma once

#include "core/numbers/Xor128.h"

namespace Zelk::SceneUtil {

/// The same whenever the same scenes are loaded, whatever their order: so a scene always has the same
/// weather.
int SceneUniqueSeed();
Xor128 SceneUnique();

}  // namespace Zelk::SceneUtil
