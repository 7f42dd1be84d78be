/*
 * Changes go into the copy in ordinary memory and widen one rectangle, `changed`; Apply uploads
 * that rectangle and renews the smaller levels. Create uploads the whole picture instead, whatever
 * is marked. After ApplyAndForget the pixels can be neither read nor changed until Resize gives
 * the texture new ones.
 */
#include "engine/graphics/Texture2D.h"

#include <cstring>

#include "engine/assets/Assets.h"
#include "engine/base/Errors.h"
#include "engine/graphics/detail/GlDevice.h"
#include "engine/graphics/detail/GraphicsState.h"

namespace Engine {

namespace {

Ref<Object> Make(const AssetFile& file, Image& image) {
    Ref<Texture2D> texture = New<Texture2D>(std::move(image));
    texture->SetName(file.name);
    texture->ApplyAndForget();
    return texture;
}

/// The checkerboard of broken shaders.
Ref<Object> MakeStandIn() {
    constexpr int side = 8;
    Ref<Texture2D> texture = New<Texture2D>(side, side);
    // Adding the row number shifts every second row by one. Pixel 8 begins row 1 and gives 8 + 1 =
    // 9, odd and so black, above the magenta pixel 0; without it the even side would give stripes.
    for (int i = 0; i < side * side; i++)
        texture->SetPixel(i % side, i / side, (i + i / side) % 2 ? Color32(0, 0, 0) : Color32(255, 0, 255));
    texture->SetName("Broken");
    texture->SetFilter(FilterMode::Point);
    texture->Apply();
    return texture;
}

const AssetLoader loader(TypeOf<Texture2D>(),
                         {"textures/*.png", "textures/*.jpg", "pictures/*.png", "pictures/*.jpg"},
                         [](const AssetFile& file) { return Image::Load(file.path); }, Make,
                         {.makeStandIn = MakeStandIn});

}  // namespace

Texture2D::Texture2D(int width, int height, PixelFormat format, Mips mips)
    : Texture(width, height, mips == Mips::Full ? Image::maxSide : 1),
      format(format),
      pixels(width, height, format) {}

// Size and format are read before the last initialiser moves the picture away; this relies on
// `format` being declared before `pixels`.
Texture2D::Texture2D(Image image, Mips mips)
    : Texture(image.Width(), image.Height(), mips == Mips::Full ? Image::maxSide : 1),
      format(image.Format()),
      pixels(std::move(image)) {
    if (auto* device = Detail::GlDevice::TryGet()) device->Prepare(*this);
}

const Image& Texture2D::Pixels() const {
    if (isForgotten) throw InvalidOperationError("Texture2D: \"" + Name() + "\" is not readable");
    return pixels;
}

// Every change of single pixels or parts comes through here, so the check in Pixels guards them
// all.
Image& Texture2D::Edit() { return const_cast<Image&>(Pixels()); }

void Texture2D::SetPixel(int x, int y, Color32 color) {
    Edit().SetPixel(x, y, color);
    MarkChanged(x, y, 1, 1);
}

void Texture2D::SetPixels(std::span<const Color32> colors) {
    Image& image = Edit();
    if (colors.size() != std::size_t(Width()) * Height())
        throw ArgumentError("Texture2D.SetPixels: " + std::to_string(colors.size()) + " pixels for " +
                            std::to_string(Width()) + " x " + std::to_string(Height()));
    // Here the colours already lie in memory as the picture keeps them, and the count checked
    // above matches; other formats need a conversion for each pixel.
    if (format == PixelFormat::Rgba8) {
        std::memcpy(image.Bytes().data(), colors.data(), image.Bytes().size());
    } else {
        for (int y = 0; y < Height(); y++)
            for (int x = 0; x < Width(); x++) image.SetPixel(x, y, colors[std::size_t(y) * Width() + x]);
    }
    MarkChanged(0, 0, Width(), Height());
}

void Texture2D::Put(const Image& part, int x, int y) {
    Edit().Put(part, x, y);
    MarkChanged(x, y, part.Width(), part.Height());
}

// Both the new picture and Reshape may throw, so the old pixels are replaced only after both have
// succeeded.
void Texture2D::Resize(int width, int height) {
    Image resized(width, height, format);
    Reshape(width, height, MipCount() > 1 ? Image::maxSide : 1);
    pixels = std::move(resized);
    // The old rectangle may lie outside the new size, and Create uploads everything anyway.
    changed = {};
    isForgotten = false;
}

// Calls Edit first only for its exception, before anything is read back. With area.x = -3 and x =
// 10, the part begins at source column 0 and is put at 13.
void Texture2D::ReadPixels(Rect area, int x, int y) {
    Edit();
    Image part =
        Detail::GraphicsState::Get().ReadActive(int(area.x), int(area.y), int(area.width), int(area.height));
    // What was cut off at the left or below moves the rest.
    if (!part.IsEmpty()) Put(part, x + std::max(0, -int(area.x)), y + std::max(0, -int(area.y)));
}

// Cuts the area to the picture and joins it with what is already marked. Single pixels at (0, 0)
// and (9, 9) mark 10 x 10, so what lies between is uploaded too.
void Texture2D::MarkChanged(int x, int y, int changedWidth, int changedHeight) {
    Vector2 min{float(std::max(x, 0)), float(std::max(y, 0))};
    Vector2 max{float(std::min(x + changedWidth, Width())), float(std::min(y + changedHeight, Height()))};
    // Nothing is left inside the picture; going on would make a rectangle of negative size.
    if (min.x >= max.x || min.y >= max.y) return;
    if (changed.width > 0) {
        min = {std::min(min.x, changed.x), std::min(min.y, changed.y)};
        max = {std::max(max.x, changed.Max().x), std::max(max.y, changed.Max().y)};
    }
    changed = Rect::FromCorners(min, max);
}

// When Prepare returns true, the partial upload is left out, since Create has sent the whole
// picture.
void Texture2D::Apply() {
    auto* device = Detail::GlDevice::TryGet();
    if (device && changed.width > 0 && !device->Prepare(*this)) {
        device->Upload(gpu, 0, pixels, changed);
        device->GenerateMips(*this);
    }
    // Cleared without a device too: a later Create reads all pixels, not this rectangle.
    changed = {};
}

void Texture2D::ApplyAndForget() {
    Apply();
    // Set before Prepare, because Create looks at it and drops the pixels after uploading. Without
    // a device they stay until then.
    isForgotten = true;
    if (auto* device = Detail::GlDevice::TryGet()) {
        // Needed although Apply may have done it: with nothing marked, Apply never gets as far as
        // Prepare.
        device->Prepare(*this);
        pixels = {};
    }
}

Detail::GpuName Texture2D::Create(Detail::GlDevice& device) {
    Detail::GpuName name = device.CreatePicture(*this, format);
    // An earlier device may have had the only copy.
    if (pixels.IsEmpty()) pixels = Image(Width(), Height(), format);
    device.Upload(name, 0, pixels, {0, 0, float(Width()), float(Height())});
    if (isForgotten) pixels = {};
    return name;
}

}  // namespace Engine
