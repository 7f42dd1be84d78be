/*
 * Makes textures that can be drawn into, lends them from a pool and reads them back. A wanted
 * description first passes through Supported, which settles format, size and depth bits; the
 * constructor stores the result, and GetTemporary compares against it. A colour texture with depth
 * owns a second texture of the Depth format, which ends with it. The pool and the active target
 * live in GraphicsState, the pixels with the GlDevice, and several methods also work while there
 * is no device.
 */
#include "engine/graphics/RenderTexture.h"

#include "engine/assets/Description.h"
#include "engine/base/Data.h"
#include "engine/base/Type.h"
#include "engine/graphics/detail/GlDevice.h"
#include "engine/graphics/detail/GraphicsState.h"

namespace Engine {

const Type<RenderTexture> RenderTexture::type{"RenderTexture", Texture::type};

namespace {

/// Scene files name a texture that is drawn into by a file of content/targets, which says how large it is:
/// `{width: 640, height: 360}`, and `hasDepth: true` for a camera.
const AssetLoader loader(TypeOf<RenderTexture>(), {"targets/*.yaml"}, [](const AssetFile& file) {
    Data data = ReadDescription(file);
    // Checked as 64-bit before it is narrowed to int, so a huge number in the file fails here and
    // does not wrap around into the valid range.
    auto read = [&](std::string_view side) {
        std::int64_t size = data.Get(side).AsInteger();
        if (size < 1 || size > Image::maxSide) data.Get(side).Fail("a texture cannot be so large");
        return int(size);
    };
    RenderTextureDescription description{.width = read("width"), .height = read("height")};
    if (const Data* depth = data.TryFind("hasDepth")) description.depthBits = depth->AsBool() ? 24 : 0;
    return New<RenderTexture>(description, file.name);
});

/// What else can hold the same, best first. The last resort is Argb32, which every device has.
RenderFormat NearestSupported(RenderFormat wanted) {
    using enum RenderFormat;
    // Places that a row leaves open are zero, which is Argb32, so a short row ends in the last
    // resort by itself. If only ArgbHalf and Argb32 are supported, RHalf passes over RgHalf and
    // RFloat and becomes ArgbHalf. Formats without a row, such as Rg8, go straight to Argb32.
    static constexpr struct {
        RenderFormat format;
        RenderFormat others[5];
    } table[] = {{R8, {Rg8}},
                 {RHalf, {RgHalf, RFloat, ArgbHalf, RgFloat, ArgbFloat}},
                 {RgHalf, {ArgbHalf, RgFloat, ArgbFloat}},
                 {ArgbHalf, {ArgbFloat}},
                 {RFloat, {RgFloat, ArgbFloat, RHalf, RgHalf, ArgbHalf}},
                 {RgFloat, {ArgbFloat, RgHalf, ArgbHalf}},
                 {ArgbFloat, {ArgbHalf}}};
    if (RenderTexture::IsSupported(wanted)) return wanted;
    for (const auto& row : table)
        if (row.format == wanted)
            for (RenderFormat other : row.others)
                if (RenderTexture::IsSupported(other)) return other;
    return Argb32;
}

// Runs before a description is stored or compared. The format comes first, because the depth rule
// looks at the one that is really used.
RenderTextureDescription Supported(RenderTextureDescription description) {
    description.format = NearestSupported(description.format);
    description.width = std::max(description.width, 1);
    description.height = std::max(description.height, 1);
    // A depth format without depth would hold nothing.
    if (description.format == RenderFormat::Depth && description.depthBits == 0) description.depthBits = 24;
    return description;
}

}  // namespace

// The base class gets the mip count: 1 for depths, and Image::maxSide for a negative count, more
// than any chain of halvings needs. The stored description keeps the count as it was asked for.
RenderTexture::RenderTexture(const RenderTextureDescription& wanted, std::string_view name)
    : Texture(std::max(wanted.width, 1), std::max(wanted.height, 1),
              wanted.format == RenderFormat::Depth ? 1
              : wanted.mipCount < 0                ? Image::maxSide
                                                   : wanted.mipCount),
      description(Supported(wanted)) {
    SetName(name);
    SetWrap(WrapMode::Clamp);
    // A texture that is itself of the Depth format makes no companion, as Depth returns the
    // texture itself.
    if (HasDepth() && description.format != RenderFormat::Depth)
        depth = New<RenderTexture>(RenderTextureDescription{description.width, description.height,
                                                            description.depthBits, RenderFormat::Depth},
                                   name);
}

// Has to happen here: once the base destructor runs, a virtual call no longer reaches this class,
// and the companion would be left out.
RenderTexture::~RenderTexture() { RenderTexture::OnEnd(); }

void RenderTexture::OnEnd() {
    DestroyNow(depth);
    Texture::OnEnd();
}

Ref<RenderTexture> RenderTexture::Depth() const {
    return description.format == RenderFormat::Depth ? const_cast<RenderTexture*>(this) : depth;
}

Detail::GpuName RenderTexture::Create(Detail::GlDevice& device) { return device.CreateTarget(*this); }

void RenderTexture::DiscardContents() {
    if (auto* device = Detail::GlDevice::TryGet()) device->Discard(*this);
}

std::vector<Color> RenderTexture::ReadColors() const {
    auto* self = const_cast<RenderTexture*>(this);
    if (Format() == RenderFormat::Depth) {
        // No driver lets depths be read, but shaders may.
        Ref<RenderTexture> copy =
            New<RenderTexture>(RenderTextureDescription{Width(), Height(), 0, RenderFormat::RFloat});
        // Drawing copies the depth into the red channel of a colour texture. That one is not of
        // the Depth format, so the call below goes only one level deep.
        Graphics::Blit(Ref<RenderTexture>(self), copy);
        return copy->ReadColors();
    }
    std::vector<Color> colors(std::size_t(Width()) * Height(), Color::Clear());
    auto* device = Detail::GlDevice::TryGet();
    // Relies on the order of RenderFormat: everything from RHalf on has half or float channels and
    // is read as colours directly, the rest by way of an Image. Without a device all pixels stay
    // clear.
    if (device && Format() >= RenderFormat::RHalf) {
        device->Read(*self, colors);
    } else if (device) {
        Image image(Width(), Height());
        device->Read(*self, 0, 0, image);
        for (int y = 0; y < Height(); y++)
            for (int x = 0; x < Width(); x++) colors[std::size_t(y) * Width() + x] = image.Pixel(x, y);
    }
    return colors;
}

bool RenderTexture::IsSupported(RenderFormat format) {
    auto* device = Detail::GlDevice::TryGet();
    // Without a device every format counts as supported, so a texture made then keeps the format
    // it asked for.
    return !device || device->IsSupported(format);
}

Ref<RenderTexture> RenderTexture::GetTemporary(const RenderTextureDescription& description) {
    auto& free = Detail::GraphicsState::Get().freeTemporaries;
    RenderTextureDescription wanted = Supported(description);
    // From the back, so that the texture released last is lent first. The settled description is
    // compared, because a request of width 0 would never equal the stored width 1.
    for (std::size_t i = free.size(); i-- > 0;) {
        if (!free[i].texture || free[i].texture->description != wanted) continue;
        Ref<RenderTexture> texture = std::move(free[i].texture);
        free.erase(free.begin() + i);
        // The previous borrower may have changed both settings.
        texture->SetFilter(FilterMode::Bilinear);
        texture->SetWrap(WrapMode::Clamp);
        return texture;
    }
    return New<RenderTexture>(wanted, "Temporary");
}

void RenderTexture::ReleaseTemporary(const Ref<RenderTexture>& texture) {
    auto& free = Detail::GraphicsState::Get().freeTemporaries;
    // Releasing the same texture twice must not add it twice, or two borrowers would be lent the
    // same one. Null is ignored.
    bool isFree =
        std::any_of(free.begin(), free.end(), [&](const auto& entry) { return entry.texture == texture; });
    if (texture && !isFree) free.push_back({texture, 0});
}

Ref<RenderTexture> RenderTexture::Active() { return Detail::GraphicsState::Get().activeColor; }

void RenderTexture::SetActive(const Ref<RenderTexture>& texture) {
    Detail::GraphicsState::Get().activeColor = texture;
    // A depth target chosen for the previous colour must not stay with the new one.
    Detail::GraphicsState::Get().activeDepth = nullptr;
}

}  // namespace Engine
