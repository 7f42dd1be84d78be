#include "engine/rendering/ScreenPicture.h"

#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Kept.h"
#include "engine/graphics/Material.h"

namespace Engine {
namespace {

float scale = 1;
std::int64_t shownIn = -1;

Kept<RenderTexture> color, depth;
Kept<Material> smoothEdges;

Ref<RenderTexture> Require(Kept<RenderTexture>& kept, int depthBits, RenderFormat format) {
    Vector2 size = ScreenPicture::Size();
    int width = int(size.x), height = int(size.y);
    if (Ref<RenderTexture> texture = kept.Get();
        texture && texture->Width() == width && texture->Height() == height)
        return texture;
    kept.Set(New<RenderTexture>(RenderTextureDescription{width, height, depthBits, format}, "Screen"));
    return kept.Get();
}

}  // namespace

Vector2 ScreenPicture::Size() {
    PixelSize screen = Device::Current().ScreenSize();
    auto side = [](int pixels) { return std::fmax(std::round(float(pixels) * scale), 1.f); };
    return {side(screen.width), side(screen.height)};
}

Ref<RenderTexture> ScreenPicture::Color() { return Require(color, 0, RenderFormat::Argb32); }
Ref<RenderTexture> ScreenPicture::Depth() { return Require(depth, 24, RenderFormat::Depth); }

float ScreenPicture::Scale() { return scale; }
void ScreenPicture::SetScale(float newScale) { scale = std::fmin(std::fmax(newScale, 0.01f), 1.f); }

void ScreenPicture::Show(bool smoothsEdges) {
    shownIn = Time::Frame();
    Ref<Material> material;
    if (smoothsEdges)
        material =
            smoothEdges.Require([] { return New<Material>(Shader::TryFind("Zelk/Finish/SmoothEdges")); });
    Graphics::Blit(Color(), TargetId::FrameBuffer(), material);
}

bool ScreenPicture::IsShown() { return shownIn == Time::Frame(); }

}  // namespace Engine
