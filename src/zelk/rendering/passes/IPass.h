#pragma once

#include <vector>

#include "engine/rendering/RenderPass.h"
#include "zelk/rendering/Fwd.h"

namespace Zelk {

/// The passes of the library are those of the engine: made once by their source, and used in every frame.
using RenderPassBase = RenderPass;

/// A source of passes: a component on a camera's own object, or any object that is registered with
/// MainCameraPlayingOnlyRenderPassManager. Asked in each frame, also while it is switched off.
class IPass {
public:
    virtual ~IPass() = default;
    /// Adds the passes for this frame's picture.
    virtual void GetPasses(std::vector<RenderPassBase*>& passes) = 0;
};

}  // namespace Zelk
