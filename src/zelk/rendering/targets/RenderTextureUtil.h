#pragma once

#include <string>

#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Texture2D.h"
#include "zelk/core/numbers/Size2D.h"

namespace Zelk {

/// Everyday work with textures that are drawn into. Main thread only.
class RenderTextureUtil {
public:
    // Formats that this device has, for one or two numbers a pixel with so many bits each. Where it lacks the
    // one that is named, others hold as much, or nearly as much.
    static RenderFormat RTF_RGFloat();
    static RenderFormat RTF_RGHalf();
    static RenderFormat RTF_RGFixed();
    static RenderFormat RTF_RFloat();
    static RenderFormat RTF_RHalf();
    static RenderFormat RTF_RFixed();

    static void ClearColor(const Ref<RenderTexture>& texture, Color color);
    static void ClearDepth(const Ref<RenderTexture>& texture);
    static void ClearColorAndDepth(const Ref<RenderTexture>& texture, Color color, float depth);
    /// Leaves the colours.
    static void ClearAlpha(const Ref<RenderTexture>& texture);

    /// One from the pool with the same size, depth and format. Give it back with ReleaseTemporary2.
    static Ref<RenderTexture> GetTemporary2(const Ref<RenderTexture>& texture);
    static Ref<RenderTexture> GetCopiedTemporary2(const Ref<RenderTexture>& texture);
    static void ReleaseTemporary2(const Ref<RenderTexture>& texture) {
        RenderTexture::ReleaseTemporary(texture);
    }

    // These bring a picture back into ordinary memory, as a new readable texture.
    static Ref<Texture2D> ConvertToTexture2D(const Ref<RenderTexture>& texture,
                                             PixelFormat format = PixelFormat::Rgba8);
    static Ref<Texture2D> ConvertToTexture2D(const Ref<RenderTexture>& texture, PixelFormat format,
                                             Size2D size);
    /// From any texture, by way of one that can be drawn into.
    static Ref<Texture2D> Convert(const Ref<Texture>& texture, RenderFormat renderFormat, PixelFormat format,
                                  Size2D size);
    static Ref<Texture2D> Convert(const Ref<Texture>& texture, RenderFormat renderFormat,
                                  PixelFormat format) {
        return Convert(texture, renderFormat, format, {texture->Width(), texture->Height()});
    }
    /// The same with the top row at the bottom.
    static Ref<Texture2D> ConvertInvert(const Ref<Texture>& texture, RenderFormat renderFormat,
                                        PixelFormat format, Size2D size);

    // An existing file is replaced. Errors of the disk reach the caller.
    static void SavePNG(const Ref<RenderTexture>& texture, const std::string& path, bool withAlpha);
    static void SavePNG(const Ref<Texture2D>& texture, const std::string& path);
    // The same into the program's own folder, under the name below.
    static void SavePNG(const Ref<RenderTexture>& texture, bool withAlpha);
    static void SavePNG(const Ref<Texture2D>& texture);
    /// "ScreenShot_2024-01-31_18-30-00.png", by the player's clock.
    static std::string ScreenShotName() { return DatedName("ScreenShot", ".png"); }
    static std::string DatedName(std::string_view beginning, std::string_view ending);
};

}  // namespace Zelk
