#pragma once

#include "engine/graphics/CommandBuffer.h"
#include "zelk/rendering/targets/RenderTarget.h"

namespace Zelk {

// Pictures that a liquid carries along: see FlowField, whose steps come first. The result is always in the
// same texture.

/// Ink, from 0 to 1, that fades in time.
class InkField {
public:
    InkField(int width, int height, RenderFormat format);
    /// Records one step, which carries the ink `factor` texels for each of the flow and takes `vanish` away,
    /// twice.
    void AppendCommand(CommandBuffer& commands, const TargetId& flow, float factor, float vanish);
    const Ref<RenderTexture>& InkTexture() const { return ink.Raw(); }
    const Ref<RenderTexture>& InkTexture2() const { return ink.Raw2(); }
    void Dispose() { ink.Dispose(); }

private:
    RenderTarget ink{"InkField"};
};

/// Mud, which is lit by the normals that a step is given.
class MuddyField {
public:
    MuddyField(int width, int height);
    void AppendCommand(CommandBuffer& commands, const TargetId& flow, const TargetId& normal);
    const Ref<RenderTexture>& MuddyTexture() const { return muddy.Raw(); }
    void Dispose() { muddy.Dispose(); }

private:
    RenderTarget muddy{"MuddyField"};
};

}  // namespace Zelk
