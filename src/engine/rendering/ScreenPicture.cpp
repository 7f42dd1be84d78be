/*
 * Draws the enabled cameras in each rendered frame into one shared texture, which then goes to the
 * frame buffer. DrawCameras marks the depth as present while passes run. The render step takes
 * that mark back afterwards, so a later call of Depth has to draw the cameras again. Color
 * replaces the texture when Size has changed, and the mark falls with it. Show notes the frame
 * number that IsShown compares.
 */
#include "engine/rendering/ScreenPicture.h"

#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/detail/CameraPicture.h"
#include "engine/scene/FrameLoop.h"

namespace Engine {
namespace {

float scale = 1;
std::int64_t shownIn = -1;
bool hasDepth = false;

Kept<RenderTexture> color;
Kept<Material> smoothEdges;

struct Drawn {
    bool isSeen = false;
    bool smoothsEdges = true;
};

/// All that are enabled. Leaves their depth.
Drawn DrawCameras() {
    // Passes may switch cameras.
    static std::vector<Ref<Camera>> cameras;
    // A copy, since the list of enabled cameras may change during the loop. Those that have gone
    // or been switched off by then are skipped below.
    cameras.assign(Camera::Enabled().begin(), Camera::Enabled().end());
    // Before the first of them asks for it.
    if (!cameras.empty()) ScreenPicture::Color();
    // Set before drawing, so that a pass that asks for Depth gets the texture in use instead of
    // starting DrawCameras again without end. It must follow Color, which may reset it.
    hasDepth = true;
    Drawn drawn;
    GraphicsScope restore;
    for (const Ref<Camera>& camera : cameras) {
        if (!camera || !camera->IsActiveAndEnabled()) continue;
        Detail::DrawPicture(*camera);
        if (camera->targetTexture) continue;
        drawn.isSeen = true;
        // One camera on the screen that declines leaves the whole picture unsmoothed.
        drawn.smoothsEdges &= camera->smoothsEdges && !camera->hasPhotoFinish;
    }
    cameras.clear();
    return drawn;
}

}  // namespace

Vector2 ScreenPicture::Size() {
    PixelSize screen = Device::Current().ScreenSize();
    // At least one pixel: 30 pixels at a scale of 0.01 would round to 0.
    auto side = [](int pixels) { return std::fmax(std::round(float(pixels) * scale), 1.f); };
    return {side(screen.width), side(screen.height)};
}

Ref<RenderTexture> ScreenPicture::Color() {
    Vector2 size = Size();
    int width = int(size.x), height = int(size.y);
    Ref<RenderTexture> texture = color.Get();
    if (!texture || texture->Width() != width || texture->Height() != height) {
        color.Set(texture = New<RenderTexture>(RenderTextureDescription{width, height, 24}, "Screen"));
        hasDepth = false;
    }
    return texture;
}

Ref<RenderTexture> ScreenPicture::Depth() {
    Ref<RenderTexture> picture = Color();
    if (!hasDepth) {
        {
            GraphicsScope restore;
            // Cleared here because without cameras nothing else would, and the depth must then
            // read as far away.
            Graphics::SetRenderTarget(picture, picture->Depth());
            Graphics::Clear({.color = false});
        }
        DrawCameras();
        Graphics::SetCameraTargets(picture, picture->Depth());
    }
    return picture->Depth();
}

float ScreenPicture::Scale() { return scale; }
// A NaN becomes 0.01, as fmax returns the other number.
void ScreenPicture::SetScale(float newScale) { scale = std::fmin(std::fmax(newScale, 0.01f), 1.f); }

void ScreenPicture::Show(bool smoothsEdges) {
    shownIn = Time::Frame();
    if (!smoothsEdges) {
        Graphics::Blit(Color(), TargetId::FrameBuffer());
        return;
    }
    Ref<Material> smooth =
        smoothEdges.Require([] { return New<Material>(Shader::TryFind("Zelk/Finish/SmoothEdges")); });
    if (scale == 1) {
        Graphics::Blit(Color(), TargetId::FrameBuffer(), smooth);
        return;
    }
    // Edges can only be found in the size in which they were drawn.
    Ref<RenderTexture> between = RenderTexture::GetTemporary({int(Size().x), int(Size().y)});
    Graphics::Blit(Color(), between, smooth);
    Graphics::Blit(between, TargetId::FrameBuffer());
    RenderTexture::ReleaseTemporary(between);
}

bool ScreenPicture::IsShown() { return shownIn == Time::Frame(); }

namespace {

const FrameStep drawCameras(FrameMoment::Render, 0, [] {
    Drawn drawn = DrawCameras();
    hasDepth = false;
    if (!drawn.isSeen) return;
    Ref<RenderTexture> picture = ScreenPicture::Color();
    // The colour is kept for Show and for later frames without cameras; only the depth is given
    // up.
    picture->Depth()->DiscardContents();
    Graphics::SetCameraTargets(picture, picture->Depth());
    ScreenPicture::Show(drawn.smoothsEdges);
});

const FrameStep present(FrameMoment::Present, 0, [] {
    if (FrameLoop::IsRenderingThisFrame()) GraphicsDevice::Present();
    GraphicsDevice::Wait();
});

}  // namespace

}  // namespace Engine
