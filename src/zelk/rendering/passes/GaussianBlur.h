#pragma once

#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

/// A soft blur, recorded into the caller's commands. Between Ready and Finish the result is there, as
/// GetTexture and, for shaders, as `_Blur1`; so one blur must be finished before the next begins.
class GaussianBlur {
public:
    /// At scale 1 the blur reaches 2 % of the shorter side. The result belongs to the commands, or else to
    /// this object until Finish.
    void Ready(CommandBuffer& commands, Size2D size, const TargetId& source, float blurScale,
               bool temporaryRT = true);
    void Finish(CommandBuffer& commands);
    const RenderTarget& GetTexture() const { return blurRT; }

private:
    RenderTarget blurRT{"_Blur1"};
    RenderTarget blur2RT{"_Blur2"};
};

/// A slight blur that costs little, used in the same way.
class SimpleBlur {
public:
    void Ready(CommandBuffer& commands, Size2D size, const TargetId& source);
    void Finish(CommandBuffer& commands) { blurRT.ReleaseTemporaryRT(commands); }
    const RenderTarget& GetTexture() const { return blurRT; }

private:
    RenderTarget blurRT{"_Blur1"};
};

}  // namespace Zelk
