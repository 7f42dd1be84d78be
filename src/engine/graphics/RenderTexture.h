#pragma once

#include <vector>

#include "engine/graphics/Texture.h"
#include "engine/math/Color.h"

namespace Engine {

/// Four 8-bit channels, depth alone, or one, two and four channels with 8, 16 and 32 bits.
enum class RenderFormat : unsigned char {
    Argb32,
    Depth,
    R8,
    Rg8,
    RHalf,
    RgHalf,
    ArgbHalf,
    RFloat,
    RgFloat,
    ArgbFloat
};

/// The kind of colours that the caller wants to store. Only remembered: nothing converts colours on the way.
enum class ColorSpace : unsigned char { Default, Linear, Srgb };

struct RenderTextureDescription {
    /// Less than 1 counts as 1.
    int width = 1;
    int height = 1;
    /// 0, 16 or 24; with 24 there is a stencil too.
    int depthBits = 0;
    RenderFormat format = RenderFormat::Argb32;
    ColorSpace colorSpace = ColorSpace::Default;
    /// 0 and 1 mean none but the full size, -1 a full chain. Never filled by themselves: see GenerateMips.
    /// Depths have none.
    int mipCount = 0;
    bool scalesDynamically = false;

    bool operator==(const RenderTextureDescription&) const = default;
};

/// A texture that can be drawn into. Starts transparent black, with the depth at the far end. A depth-format
/// one is bound as depth target and can be sampled: its red is the depth, and a sampler2DShadow compares with
/// it.
class RenderTexture final : public Texture {
public:
    static const Type<RenderTexture> type;

    /// An unsupported format is replaced by the nearest one that holds as much. Clamps to the edge.
    explicit RenderTexture(const RenderTextureDescription& description, std::string_view name = {});
    RenderTexture(int width, int height, int depthBits = 0)
        : RenderTexture(RenderTextureDescription{width, height, depthBits}) {}
    ~RenderTexture() override;

    /// With the format in use.
    const RenderTextureDescription& Description() const { return description; }
    RenderFormat Format() const { return description.format; }
    bool HasDepth() const { return description.depthBits > 0; }
    /// The depth beside the colour, for shaders that read it: a depth-format texture, which for one of that
    /// format is the texture itself. Null without depth.
    Ref<RenderTexture> Depth() const;

    /// Hints that the contents are no longer needed, or will be replaced without having been read.
    void DiscardContents();
    void MarkRestoreExpected() {}

    /// Lends one with that description, made when none is free. Its contents are arbitrary.
    static Ref<RenderTexture> GetTemporary(const RenderTextureDescription& description);
    /// Back into the pool. One that is not lent again is destroyed a few frames later.
    static void ReleaseTemporary(const Ref<RenderTexture>& texture);

    /// Where ReadPixels reads and commands begin to draw; null is the frame buffer.
    static Ref<RenderTexture> Active();
    static void SetActive(const Ref<RenderTexture>& texture);

    /// Every pixel with its exact numbers, row by row from the bottom; of a depth format, red is the depth.
    /// Slow.
    std::vector<Color> ReadColors() const;

    static bool IsSupported(RenderFormat format);

private:
    friend class Detail::GlDevice;
    void OnEnd() override;
    Detail::GpuName Create(Detail::GlDevice& device) override;

    RenderTextureDescription description;
    Ref<RenderTexture> depth;  // Beside the colour; ends with it.
};

}  // namespace Engine
