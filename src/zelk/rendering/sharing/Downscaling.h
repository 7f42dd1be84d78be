#pragma once

#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

class Downscaling {
public:
    /// A copy that is small enough to be shared: at most 800 pixels on its longer side.
    static Ref<Texture2D> Downscale(const Ref<Texture2D>& texture);
};

}  // namespace Zelk
