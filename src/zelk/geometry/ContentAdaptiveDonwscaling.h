#pragma once

#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Makes pictures much smaller and keeps their outlines clear: each pixel takes its colour from those behind
/// it that belong together. Made for icons; slow. After Kopf, Shamir and Peers, "Content-Adaptive Image
/// Downscaling" (2013).
class ContentAdaptiveDonwscaling {
public:
    /// A new opaque texture. The sides are no longer than before, and at least 1.
    static Ref<Texture2D> Downscale(const Ref<Texture2D>& input, int width, int height) {
        return Downscale2(input, width, height, 8);
    }
    /// More rounds find clearer outlines.
    static Ref<Texture2D> Downscale2(const Ref<Texture2D>& input, int width, int height, int iteration);
};

}  // namespace Zelk
