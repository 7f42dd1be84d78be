/*
 * Chooses texture formats, clears and copies textures, and brings pictures back from the graphics
 * device to save them as PNG. Conversions with a new size or a material draw into a pooled texture
 * first, then share the same reading step as the direct ones. That step and the clears work on the
 * active texture, so they set it and put the earlier state back afterwards. The saving overloads
 * end in the one that takes a readable texture and a path.
 */
#include "zelk/rendering/targets/RenderTextureUtil.h"

#include <ctime>
#include <initializer_list>

#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/graphics/Graphics.h"
#include "zelk/core/lookups/CachedObjects.h"

namespace Zelk {
namespace {

// The order of the list is the order of preference. If nothing in it is supported, Argb32 is
// returned without being checked.
RenderFormat FirstSupported(std::initializer_list<RenderFormat> formats) {
    for (RenderFormat format : formats)
        if (RenderTexture::IsSupported(format)) return format;
    return RenderFormat::Argb32;
}

void Clear(const Ref<RenderTexture>& texture, const ClearOptions& options) {
    // Has to come before SetActive, so that the state it brings back at the end is the caller's.
    GraphicsScope restore;
    RenderTexture::SetActive(texture);
    Graphics::Clear(options);
}

// The blit scales to the wanted size, applying the material if there is one; null gives a plain
// copy.
Ref<Texture2D> ConvertWith(const Ref<Texture>& texture, const Ref<Material>& material,
                           RenderFormat renderFormat, PixelFormat format, Size2D size) {
    Ref<RenderTexture> between =
        RenderTexture::GetTemporary({.width = size.width, .height = size.height, .format = renderFormat});
    Graphics::Blit(texture, between, material);
    Ref<Texture2D> result = RenderTextureUtil::ConvertToTexture2D(between, format);
    // Only now may the pool have it back: the pixels were read from it just above, and the result
    // has its own copy.
    RenderTexture::ReleaseTemporary(between);
    return result;
}

std::string OwnPath() {
    return Device::Current().PersistentFolder() + "/" + RenderTextureUtil::ScreenShotName();
}

}  // namespace

using enum RenderFormat;
// Precision goes before memory: without RgFloat, a device with both ArgbFloat and RgHalf gets
// ArgbFloat, at 128 bits a pixel instead of 32.
RenderFormat RenderTextureUtil::RTF_RGFloat() {
    return FirstSupported({RgFloat, ArgbFloat, RgHalf, ArgbHalf});
}
RenderFormat RenderTextureUtil::RTF_RGHalf() {
    return FirstSupported({RgHalf, ArgbHalf, RgFloat, ArgbFloat});
}
RenderFormat RenderTextureUtil::RTF_RGFixed() { return FirstSupported({Rg8, Argb32}); }
// Here the 128 bits of ArgbFloat come last, so a device with just ArgbHalf and ArgbFloat gets
// ArgbHalf.
RenderFormat RenderTextureUtil::RTF_RFloat() {
    return FirstSupported({RFloat, RgFloat, RHalf, RgHalf, ArgbHalf, ArgbFloat});
}
RenderFormat RenderTextureUtil::RTF_RHalf() { return FirstSupported({RHalf, RgHalf, RFloat, ArgbHalf}); }
RenderFormat RenderTextureUtil::RTF_RFixed() { return FirstSupported({R8, Rg8, Argb32}); }

void RenderTextureUtil::ClearColor(const Ref<RenderTexture>& texture, Color color) {
    Clear(texture, {.depth = false, .background = color});
}

void RenderTextureUtil::ClearDepth(const Ref<RenderTexture>& texture) { Clear(texture, {.color = false}); }

void RenderTextureUtil::ClearColorAndDepth(const Ref<RenderTexture>& texture, Color color, float depth) {
    Clear(texture, {.background = color, .depthValue = depth});
}

// An ordinary clear would write the colours as well, so this draws over the texture with a
// material and no source.
void RenderTextureUtil::ClearAlpha(const Ref<RenderTexture>& texture) {
    static CachedMaterial clearAlphaMat{"Zelk/Util/ClearAlpha"};
    Graphics::Blit({}, texture, clearAlphaMat.Value());
}

Ref<RenderTexture> RenderTextureUtil::GetTemporary2(const Ref<RenderTexture>& texture) {
    const RenderTextureDescription& like = texture->Description();
    // Just these four values are taken over; other settings of the original are left at their
    // defaults.
    return RenderTexture::GetTemporary(
        {.width = like.width, .height = like.height, .depthBits = like.depthBits, .format = like.format});
}

Ref<RenderTexture> RenderTextureUtil::GetCopiedTemporary2(const Ref<RenderTexture>& texture) {
    Ref<RenderTexture> copy = GetTemporary2(texture);
    // The blit covers whatever the pool left in the texture, so the driver need not keep it.
    copy->DiscardContents();
    Graphics::Blit(texture, copy);
    return copy;
}

Ref<Texture2D> RenderTextureUtil::ConvertToTexture2D(const Ref<RenderTexture>& texture, PixelFormat format) {
    GraphicsScope restore;
    // ReadPixels is given no source; it reads from the active texture.
    RenderTexture::SetActive(texture);
    Ref<Texture2D> result = New<Texture2D>(texture->Width(), texture->Height(), format);
    result->ReadPixels({0, 0, float(texture->Width()), float(texture->Height())});
    result->Apply();
    return result;
}

Ref<Texture2D> RenderTextureUtil::ConvertToTexture2D(const Ref<RenderTexture>& texture, PixelFormat format,
                                                     Size2D size) {
    // At equal size the picture is read directly, which saves a temporary texture and a blit.
    if (size == Size2D(texture->Width(), texture->Height())) return ConvertToTexture2D(texture, format);
    return Convert(texture, texture->Format(), format, size);
}

Ref<Texture2D> RenderTextureUtil::Convert(const Ref<Texture>& texture, RenderFormat renderFormat,
                                          PixelFormat format, Size2D size) {
    return ConvertWith(texture, nullptr, renderFormat, format, size);
}

Ref<Texture2D> RenderTextureUtil::ConvertInvert(const Ref<Texture>& texture, RenderFormat renderFormat,
                                                PixelFormat format, Size2D size) {
    static CachedMaterial invertBlitMat{"Zelk/InvertBlit"};
    return ConvertWith(texture, invertBlitMat.Value(), renderFormat, format, size);
}

void RenderTextureUtil::SavePNG(const Ref<RenderTexture>& texture, const std::string& path, bool withAlpha) {
    SavePNG(ConvertToTexture2D(texture, withAlpha ? PixelFormat::Rgba8 : PixelFormat::Rgb8), path);
}

void RenderTextureUtil::SavePNG(const Ref<Texture2D>& texture, const std::string& path) {
    texture->Pixels().SavePng(path);
}

void RenderTextureUtil::SavePNG(const Ref<RenderTexture>& texture, bool withAlpha) {
    SavePNG(texture, OwnPath(), withAlpha);
}

void RenderTextureUtil::SavePNG(const Ref<Texture2D>& texture) { SavePNG(texture, OwnPath()); }

std::string RenderTextureUtil::DatedName(std::string_view beginning, std::string_view ending) {
    // Ticks count 100 nanoseconds from the start of year 1, time_t seconds from 1970. For example,
    // 638,423,226,000,000,000 ticks are 63,842,322,600 seconds; less 62,135,596,800 that leaves
    // 1,706,725,800, which is 2024-01-31 18:30:00 UTC.
    constexpr std::int64_t ticksPerSecond = 10'000'000, secondsUntil1970 = 62'135'596'800;
    std::time_t now = std::time_t(Clock::Current().UtcTicks() / ticksPerSecond - secondsUntil1970);
    std::tm local{};
    localtime_r(&now, &local);
    char date[32];
    // For a year of four digits this writes 20 characters and a closing zero, well within 32.
    // Names differ by whole seconds, so two calls within the same second give the same one.
    std::size_t length = std::strftime(date, sizeof date, "_%Y-%m-%d_%H-%M-%S", &local);
    return std::string(beginning).append(date, length).append(ending);
}

}  // namespace Zelk
