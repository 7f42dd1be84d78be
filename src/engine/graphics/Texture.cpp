/*
 * Keeps a texture's size and sampling, hands out the shared plain textures and builds cube maps
 * from picture strips. The graphics side is made late: Reshape and OnEnd only delete it, and a
 * subclass's Create makes it with contents. Without a device the setters just keep their values.
 */
#include "engine/graphics/Texture.h"

#include <bit>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/base/Type.h"
#include "engine/graphics/Cubemap.h"
#include "engine/graphics/Texture2D.h"
#include "engine/graphics/detail/GlDevice.h"
#include "engine/graphics/detail/GraphicsState.h"

namespace Engine {

const Type<Texture> Texture::type{"Texture"};
const Type<Texture2D> Texture2D::type{"Texture2D", Texture::type};
const Type<Cubemap> Cubemap::type{"Cubemap", Texture::type};

namespace {

// Made on the first call for a place and then kept in the GraphicsState. Colour and name count
// only on that first call, so each place must belong to one colour.
const Ref<Texture>& PlainTexture(int place, Color32 color, std::string_view name) {
    Ref<Texture>& texture = Detail::GraphicsState::Get().plainTextures[place];
    if (!texture) {
        Image pixel(1, 1);
        pixel.SetPixel(0, 0, color);
        texture = New<Texture2D>(std::move(pixel));
        texture->SetName(name);
    }
    return texture;
}

}  // namespace

const Ref<Texture>& Texture::White() { return PlainTexture(0, {255, 255, 255}, "White"); }
const Ref<Texture>& Texture::Black() { return PlainTexture(1, {0, 0, 0}, "Black"); }

// The bit width of the longer side: 256 x 64 gives 9 levels, 5 x 3 gives 3 (5, 2, 1). The 1 in the
// list keeps sizes of 0 or less from reaching the cast.
int FullMipCount(int width, int height) { return std::bit_width(unsigned(std::max({width, height, 1}))); }

Texture::Texture(int width, int height, int mipCount) { Reshape(width, height, mipCount); }

Texture::~Texture() { Texture::OnEnd(); }

void Texture::OnEnd() {
    if (auto* device = Detail::GlDevice::TryGet()) device->Delete(gpu);
}

void Texture::Reshape(int newWidth, int newHeight, int newMipCount) {
    // Checked before anything is changed, so a refused size leaves the texture as it was.
    if (newWidth < 1 || newHeight < 1 || newWidth > Image::maxSide || newHeight > Image::maxSide)
        throw ArgumentOutOfRangeError("Texture: no texture of " + std::to_string(newWidth) + " x " +
                                      std::to_string(newHeight));
    if (auto* device = Detail::GlDevice::TryGet()) device->Delete(gpu);
    width = newWidth;
    height = newHeight;
    // Callers pass Image::maxSide for "as many as there are"; the clamp cuts that down to the full
    // chain.
    mipCount = std::clamp(newMipCount, 1, FullMipCount(width, height));
}

void Texture::SetFilter(FilterMode newFilter) {
    if (filter == newFilter) return;
    filter = newFilter;
    if (auto* device = Detail::GlDevice::TryGet()) device->SetSampling(*this);
}

void Texture::SetWrap(WrapMode newWrap) {
    if (wrap == newWrap) return;
    wrap = newWrap;
    if (auto* device = Detail::GlDevice::TryGet()) device->SetSampling(*this);
}

// The base class is initialised first, so it still reads the pictures before they are moved into
// `faces`. An empty first picture counts as 1 wide there, so that the loop below reports it with
// the cube map's own message.
Cubemap::Cubemap(std::array<Image, 6> pictures)
    : Texture(std::max(pictures[0].Width(), 1), std::max(pictures[0].Width(), 1), Image::maxSide),
      faces(std::move(pictures)) {
    for (Image& face : faces) {
        if (face.IsEmpty() || face.Width() != Width() || face.Height() != Width())
            throw ArgumentError("Cubemap: the six pictures must be square and equally large");
        if (face.Format() != PixelFormat::Rgba8) face = face.Converted(PixelFormat::Rgba8);
    }
    SetWrap(WrapMode::Clamp);
}

static const AssetLoader loader(
    TypeOf<Cubemap>(), {"textures/*.cube.png"}, [](const AssetFile& file) { return Image::Load(file.path); },
    [](const AssetFile& file, const Image& strip) {
        if (strip.Width() != 6 * strip.Height())
            throw FormatError(file.path + ": six squares side by side are wanted");
        std::array<Image, 6> faces;
        for (int i = 0; i < 6; i++) {
            faces[i] = Image(strip.Height(), strip.Height(), strip.Format());
            // Shifts the strip left until square i lies on the face: with squares of 64, face 2
            // puts it at -128, and columns 128 to 191 land on 0 to 63.
            faces[i].Put(strip, -i * strip.Height(), 0);
        }
        return New<Cubemap>(std::move(faces));
    });

// The faces stay in memory, so this can run again for another device.
Detail::GpuName Cubemap::Create(Detail::GlDevice& device) {
    Detail::GpuName name = device.CreateCube(*this);
    for (int face = 0; face < 6; face++)
        device.Upload(name, face, faces[face], {0, 0, float(Width()), float(Height())});
    return name;
}

}  // namespace Engine
