#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

namespace Zelk::Detail {

/// Gives each point a number below their count; points at the same place have the same one. Places that
/// differ by no more than rounding are the same.
std::vector<int> NumberPlaces(const std::vector<Vector3>& points);

}  // namespace Zelk::Detail
