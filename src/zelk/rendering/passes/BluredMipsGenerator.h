#pragma once

#include "zelk/rendering/passes/GaussianBlur.h"

namespace Zelk {

/// Fills the smaller levels of a picture with blurred copies of it: level 1 is soft, level 2 strongly
/// blurred. Shaders then choose by level.
class BluredMipsGenerator final : public Object {
public:
    static const Type<BluredMipsGenerator> type;
    static const Ref<BluredMipsGenerator>& Instance();

    /// The texture has that size, whose sides are multiples of 4, and three levels or more.
    void Generate(const TargetId& texture, Size2D size, RenderFormat format, CommandBuffer& commands);

private:
    void Render(RenderTarget& result, const TargetId& source, Size2D size, RenderFormat format,
                float blurScale, CommandBuffer& commands);

    GaussianBlur gaussianBlur;
    RenderTarget soft{"RecordingBluredCopy"};
    RenderTarget strong{"RecordingStrongBluredCopy"};
};

}  // namespace Zelk
