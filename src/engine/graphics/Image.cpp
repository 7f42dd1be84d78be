/*
 * Holds a picture as rows without gaps, and copies, converts, reads and writes it. At checks a
 * coordinate and turns it into an address; Pixel, SetPixel and Put rest on it. Converted is a Put
 * into a new picture of the other format. The file formats themselves are left to the functions of
 * PictureFiles.
 */
#include "engine/graphics/Image.h"

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/graphics/detail/PictureFiles.h"

namespace Engine {

Image::Image(int width, int height, PixelFormat format) : width(width), height(height), format(format) {
    // The tests for less than 1 come first, so the division never meets a height of 0. With
    // maxPixels at 67108864, a height of 16384 allows a width of 4096 at most.
    if (width < 1 || height < 1 || width > maxSide || height > maxSide || width > maxPixels / height)
        throw ArgumentOutOfRangeError("Image: no picture of " + std::to_string(width) + " x " +
                                      std::to_string(height));
    bytes.resize(std::size_t(width) * height * BytesPerPixel(format));
}

const std::uint8_t* Image::At(int x, int y) const {
    if (x < 0 || y < 0 || x >= width || y >= height)
        throw ArgumentOutOfRangeError("Image: no pixel at (" + std::to_string(x) + ", " + std::to_string(y) +
                                      ")");
    // In an Rgb8 picture 10 wide, the pixel (2, 3) starts at byte (3 * 10 + 2) * 3 = 96.
    return &bytes[(std::size_t(y) * width + x) * BytesPerPixel(format)];
}

Color32 Image::Pixel(int x, int y) const {
    const std::uint8_t* pixel = At(x, y);
    if (format == PixelFormat::R8) return {pixel[0], 0, 0};
    return {pixel[0], pixel[1], pixel[2], format == PixelFormat::Rgba8 ? pixel[3] : std::uint8_t(255)};
}

void Image::SetPixel(int x, int y, Color32 color) {
    std::uint8_t* pixel = const_cast<std::uint8_t*>(At(x, y));
    const std::uint8_t channels[] = {color.r, color.g, color.b, color.a};
    // Takes the first channels in the order r, g, b, a: Rgb8 drops alpha, R8 keeps red alone.
    std::copy_n(channels, BytesPerPixel(format), pixel);
}

Image Image::Converted(PixelFormat newFormat) const {
    // An empty picture comes back as it is, old format included, because the constructor refuses a
    // size of 0.
    if (format == newFormat || IsEmpty()) return *this;
    Image result(width, height, newFormat);
    result.Put(*this, 0, 0);
    return result;
}

void Image::Put(const Image& part, int x, int y) {
    // The sums are 64 bits wide, so a large x cannot overflow. A part 8 wide put at x = -3 into a
    // picture 10 wide gives left 0 and right 5, filled from its columns 3 to 7.
    int left = std::max(x, 0), right = int(std::min<std::int64_t>(std::int64_t(x) + part.width, width));
    int bottom = std::max(y, 0), top = int(std::min<std::int64_t>(std::int64_t(y) + part.height, height));
    // A negative width would become a huge count in the copy below. A part wholly above or below
    // needs no test, as the loop then has no rows.
    if (left >= right) return;
    for (int row = bottom; row < top; row++) {
        if (part.format == format) {
            int size = BytesPerPixel(format);
            std::copy_n(part.At(left - x, row - y), std::size_t(right - left) * size,
                        const_cast<std::uint8_t*>(At(left, row)));
        } else {
            for (int column = left; column < right; column++)
                SetPixel(column, row, part.Pixel(column - x, row - y));
        }
    }
}

Image Image::Decode(std::span<const std::byte> file, std::string_view name) {
    auto startsWith = [&](std::initializer_list<int> mark) {
        return file.size() >= mark.size() && std::equal(mark.begin(), mark.end(), file.begin(),
                                                        [](int a, std::byte b) { return a == int(b); });
    };
    try {
        if (startsWith({0x89, 'P', 'N', 'G'})) return Detail::DecodePng(file);
        if (startsWith({0xff, 0xd8})) return Detail::DecodeJpg(file);
        // Thrown inside the try, so that this message gets the name in front as well.
        throw FormatError("is neither PNG nor JPEG");
    } catch (const FormatError& error) {
        throw FormatError(std::string(name) + ": " + error.what());
    }
}

Image Image::Load(const std::string& path) {
    std::string file = Files::Read(path);
    return Decode(std::as_bytes(std::span(file)), path);
}

std::vector<std::byte> Image::EncodePng() const { return Detail::EncodePng(*this); }

std::vector<std::byte> Image::EncodeJpg(int quality) const {
    return Detail::EncodeJpg(Converted(PixelFormat::Rgb8), std::clamp(quality, 1, 100));
}

void Image::SavePng(const std::string& path) const {
    std::vector<std::byte> png = EncodePng();
    // The length goes along because PNG data contains zero bytes.
    Files::Write(path, {reinterpret_cast<const char*>(png.data()), png.size()});
}

}  // namespace Engine
