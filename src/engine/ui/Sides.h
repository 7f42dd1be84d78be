#pragma once

#include "engine/math/Vector.h"

namespace Engine {

class Data;

/// Lengths at the four sides of a rectangle: borders, paddings. In files one number for all sides, or left,
/// bottom, right and top.
struct Sides {
    float left = 0;
    float bottom = 0;
    float right = 0;
    float top = 0;

    constexpr Vector2 Min() const { return {left, bottom}; }
    constexpr Vector2 Max() const { return {right, top}; }
    constexpr bool operator==(const Sides&) const = default;
};

void ReadPlain(Sides& value, const Data& data);
Data WritePlain(const Sides& value);

}  // namespace Engine
