#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>
#include <utility>

#include "zelk/core/Fwd.h"

namespace Zelk::MathUtil {

template <class T>
constexpr void Swap(T& a, T& b) {
    std::swap(a, b);
}

/// Equal up to one in a million. Only the very smallest numbers equal 0.
inline bool Approximately(float a, float b) {
    return std::abs(b - a) <
           std::max(1e-6f * std::max(std::abs(a), std::abs(b)), std::numeric_limits<float>::denorm_min() * 8);
}

/// Cuts off what follows the point. What fits into no int gives the smallest one.
constexpr std::int32_t TruncateToInt(float value) {
    return value >= -0x1p31f && value < 0x1p31f ? std::int32_t(value)
                                                : std::numeric_limits<std::int32_t>::min();
}

/// Calls `visit(x, y)` for each cell on the way between two cells, both included.
template <class Visit>
void Bresenham(int ix1, int iy1, int ix2, int iy2, Visit visit) {
    int dx = std::abs(ix2 - ix1), dy = std::abs(iy2 - iy1);
    int sx = ix2 > ix1 ? 1 : -1, sy = iy2 > iy1 ? 1 : -1;
    bool isSteep = dx < dy;
    int longer = isSteep ? dy : dx, shorter = isSteep ? dx : dy;
    int error = 2 * shorter - longer;
    for (int step = 0, x = ix1, y = iy1; step <= longer; step++) {
        visit(x, y);
        error += 2 * shorter;
        bool isAside = error >= 0;
        if (isAside) error -= 2 * longer;
        if (!isSteep || isAside) x += sx;
        if (isSteep || isAside) y += sy;
    }
}

}  // namespace Zelk::MathUtil
