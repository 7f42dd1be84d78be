#pragma once

#include <optional>

#include "engine/math/Vector.h"

namespace Zelk {

/// Where the player touched the screen last, in pixels. Forgotten a moment after the last finger has gone.
struct LastTouchPoint {
    static inline std::optional<Engine::Vector2> point;
};

}  // namespace Zelk
