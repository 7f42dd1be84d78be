#pragma once

#include "zelk/core/Fwd.h"

namespace Zelk::ColorExt {

/// A colour as vertices store it. Both are display-encoded here, so nothing changes.
template <class AnyColor>
constexpr AnyColor IfLinearThenReturnGamma(AnyColor color) {
    return color;
}

}  // namespace Zelk::ColorExt
