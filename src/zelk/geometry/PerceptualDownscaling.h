#pragma once

#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Makes pictures smaller so that they look as crisp as before: each pixel keeps the mean colour of its
/// place, and neighbours differ as much as the many pixels behind them did. After Öztireli and Gross,
/// "Perceptually Based Downscaling of Images" (2015).
class PerceptualDownscaling {
public:
    /// A new opaque texture. The sides are no longer than before, and at least 1.
    static Ref<Texture2D> Downscale(const Ref<Texture2D>& input, int width, int height);
};

}  // namespace Zelk
