#pragma once

#include "core/Fwd.h"

namespace Zelk::ColorExt {

/// What vertices get of a colour that somebody has chosen. Both are display-encoded here, so it is the same.
template <class AnyColor>
constexpr AnyColor IfLinearThenReturnGamma(AnyColor color) {
    return color;
}

}  // namespace Zelk::ColorExt
