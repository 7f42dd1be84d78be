#pragma once

#include "engine/math/Vector.h"

namespace Engine {

/// Lengths at the four sides of a rectangle: borders, paddings. In files a number for all, or a list.
struct Sides {
    float left = 0;
    float bottom = 0;
    float right = 0;
    float top = 0;

    constexpr Vector2 Min() const { return {left, bottom}; }
    constexpr Vector2 Max() const { return {right, top}; }
    constexpr bool operator==(const Sides&) const = default;
};

}  // namespace Engine
