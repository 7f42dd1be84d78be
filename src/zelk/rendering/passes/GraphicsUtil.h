#pragma once

#include "engine/base/Task.h"
#include "engine/graphics/Fwd.h"
#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What the device can do with its frame buffer, and where full-screen draws go. Every answer is yes until
/// CheckSupport has ended.
class GraphicsUtil {
public:
    /// Done after the end of this frame. A window of a few rows leaves the answers about the frame buffer as
    /// they are.
    static Task<> CheckSupport();

    /// Vertices can read textures.
    static bool IsSupportedVTF();
    /// What is drawn transparent there stays so.
    static bool IsSupportedFramebufferAlpha();
    /// It can be copied without the detour through ordinary memory.
    static bool IsSupportedDirectCopyFramebuffer();

    /// Full-screen draws reach only this part of their targets, whose sides run from 0 to 1.
    static void SetPartialBlitRange(Rect range);
    static void ResetPartialBlitRange() { SetPartialBlitRange({0, 0, 1, 1}); }

    /// A rectangle from -1 to 1, which no camera leaves out: for shaders that take x and y as the corners of
    /// the screen. A new one each time.
    static Ref<Mesh> CreateSimpleScreenMesh();
};

}  // namespace Zelk
