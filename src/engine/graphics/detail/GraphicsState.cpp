/*
 * Holds what drawing remembers between calls: the active and camera targets, the frame buffer, its
 * upside-down copy, temporaries and figures. The frame buffer is made on demand and checked
 * against the screen size at each request, so TurnedFrame and, without an active colour target,
 * ReadActive get one that fits. EndFrame retires what a frame has used, while Reset drops the
 * textures and shaders held here.
 */
#include "engine/graphics/detail/GraphicsState.h"

#include "engine/device/Device.h"
#include "engine/graphics/detail/SampleTimer.h"

namespace Engine::Detail {

GraphicsState& GraphicsState::Get() {
    // Never destroyed: what it holds belongs to Reset, not to the end of the process.
    static auto* state = new GraphicsState;
    return *state;
}

const Ref<RenderTexture>& GraphicsState::Frame() {
    PixelSize size = Device::Current().ScreenSize();
    // A screen of 0 by 0 still gives a texture of 1 by 1.
    int width = std::max(size.width, 1), height = std::max(size.height, 1);
    if (frame && frame->Width() == width && frame->Height() == height) return frame;
    // The old texture stays alive in `former` until its picture has been copied into the new one.
    Ref<RenderTexture> former =
        std::exchange(frame, New<RenderTexture>(RenderTextureDescription{width, height, 24}, "Frame buffer"));
    auto* device = GlDevice::TryGet();
    if (former && device) device->Copy(device->LevelOf(*former, 0, 0), device->LevelOf(*frame, 0, 0));
    return frame;
}

const Ref<RenderTexture>& GraphicsState::TurnedFrame() {
    // Calling Frame() first also makes sure that `frame` exists and has the present size before it
    // is copied below.
    int width = Frame()->Width(), height = Frame()->Height();
    if (!turnedFrame || turnedFrame->Width() != width || turnedFrame->Height() != height)
        turnedFrame = New<RenderTexture>(RenderTextureDescription{width, height}, "Turned frame buffer");
    if (auto* device = GlDevice::TryGet())
        device->Copy(device->LevelOf(*frame, 0, 0), device->LevelOf(*turnedFrame, 0, 0),
                     GlDevice::CopyKind::Exact, true);
    return turnedFrame;
}

const Ref<RenderTexture>& GraphicsState::ActiveOrFrame() { return activeColor ? activeColor : Frame(); }

Image GraphicsState::ReadActive(int x, int y, int width, int height) {
    RenderTexture& source = *ActiveOrFrame();
    // The far edges come from the unclamped x and y, so a negative start shortens the part: x = -2
    // and width = 5 give columns 0 to 2.
    int right = std::min(x + width, source.Width()), top = std::min(y + height, source.Height());
    x = std::max(x, 0);
    y = std::max(y, 0);
    if (x >= right || y >= top) return {};
    Image image(right - x, top - y);
    auto* device = GlDevice::TryGet();
    if (device && (source.Format() >= RenderFormat::RHalf || source.Format() == RenderFormat::Depth)) {
        std::vector<Color> colors = source.ReadColors();
        for (int row = y; row < top; row++)
            for (int column = x; column < right; column++)
                image.SetPixel(column - x, row - y,
                               Color32(colors[std::size_t(row) * source.Width() + column]));
    } else if (device) {
        device->Read(source, x, y, image);
    }
    return image;
}

GlView MakeView(const Matrix4x4& view, const Matrix4x4& projection) {
    static std::uint64_t lastVersion = 0;
    return {view, projection, projection * view, view.Inverse().Position(), ++lastVersion};
}

void GraphicsState::EndFrame() {
    // This must come before Clear, which drops the names and references that the loop walks
    // through.
    for (const PropertyBlock::Value& value : temporaries.Values())
        if (auto* texture = dynamic_cast<RenderTexture*>(value.texture.Get()))
            RenderTexture::ReleaseTemporary(texture);
    temporaries.Clear();
    // An entry that starts at 0 and is left alone survives eight calls and goes in the ninth.
    std::erase_if(freeTemporaries, [](FreeTemporary& free) { return ++free.idleFrames > 8; });
    lastFigures = std::exchange(figures, {});
}

void GraphicsState::Reset() {
    globals.Clear();
    temporaries.Clear();
    freeTemporaries.clear();
    for (Ref<Texture>& texture : plainTextures) texture = nullptr;
    shaders.clear();
    for (auto* texture : {&activeColor, &activeDepth, &cameraColor, &cameraDepth, &frame, &turnedFrame})
        *texture = nullptr;
    // The new version keeps this view from being taken for an earlier one.
    view = MakeView({}, {});
    figures = lastFigures = {};
    SampleTimer::Get().Reset();
}

}  // namespace Engine::Detail
