#pragma once

#include "RayTree.h"
#include "Shape.h"

namespace ModelTool {

/// Measures how open a shape's faces are, being part of a whole that stands on a ground of this height, and
/// gives their corners what looks most like it.
void BakeOpenness(Shape& shape, const RayTree& whole, float ground);

/// Pieces of a ground or a track may stand beside others of the other level. Corners that both levels have
/// get the same light, or a line would show where they meet.
void MatchOpenness(const Shape& near, Shape& far);

}  // namespace ModelTool
