#pragma once

#include "engine/graphics/Image.h"
#include "engine/graphics/Texture.h"
#include "engine/math/Shapes.h"

namespace Engine {

/// A picture that shaders read and code can change: change its pixels, then Apply. While it is readable it
/// keeps a copy in ordinary memory.
class Texture2D final : public Texture {
public:
    static const Type<Texture2D> type;

    enum class Mips : bool { None, Full };

    Texture2D(int width, int height, PixelFormat format = PixelFormat::Rgba8, Mips mips = Mips::None);
    /// Shows the picture at once.
    explicit Texture2D(Image image, Mips mips = Mips::Full);

    PixelFormat Format() const { return format; }
    bool IsReadable() const { return !isForgotten; }
    /// Like the changes below, but for Resize, throws an InvalidOperationError when the texture is not
    /// readable.
    const Image& Pixels() const;

    void SetPixel(int x, int y, Color32 color);
    /// All of them, row by row from the bottom.
    void SetPixels(std::span<const Color32> colors);
    /// A part, in the same format or another.
    void Put(const Image& part, int x = 0, int y = 0);
    /// Another size, transparent black.
    void Resize(int width, int height);
    /// Copies a part of the active render texture, or of the frame buffer when there is none, to (x, y). In
    /// whole pixels, row 0 is the bottom; what lies outside either picture is left out.
    void ReadPixels(Rect area, int x = 0, int y = 0);

    /// Shows what has changed, in the smaller levels too.
    void Apply();
    /// The same, and gives the memory of the pixels back.
    void ApplyAndForget();

private:
    Detail::GpuName Create(Detail::GlDevice& device) override;
    Image& Edit();
    void MarkChanged(int x, int y, int changedWidth, int changedHeight);

    PixelFormat format;
    Image pixels;
    Rect changed;              // Since the last Apply.
    bool isForgotten = false;  // As soon as the driver has the pixels.
};

}  // namespace Engine
