#pragma once

#include "engine/graphics/RenderTexture.h"
#include "engine/math/Vector.h"

namespace Engine {

/// The colour and depth that all cameras without a target share. They are smaller than the screen where the
/// game draws less finely. The colour stays readable until the next frame, and is copied to the frame buffer
/// when the last camera has drawn.
class ScreenPicture {
public:
    /// In pixels.
    static Vector2 Size();
    /// With its depth beside it.
    static Ref<RenderTexture> Color();
    /// Shaders read it as `_CameraDepth`. Phones draw faster when no depth outlives its frame, so the cameras
    /// draw again for whoever asks between two frames. Without cameras, everything is far away.
    static Ref<RenderTexture> Depth();

    /// Pixels of this picture for one of the screen, in both directions; from 0.01 to 1.
    static float Scale();
    static void SetScale(float scale);

    /// Puts the picture into the frame buffer, over whatever is there. Cameras do it in each frame in which
    /// they draw; overlays that change while no camera draws need it, too.
    static void Show(bool smoothsEdges = true);
    /// Whether cameras have done so in this frame.
    static bool IsShown();
};

}  // namespace Engine
