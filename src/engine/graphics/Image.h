#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.h"

namespace Engine {

enum class PixelFormat : std::uint8_t { Rgba8, Rgb8, R8 };
constexpr int BytesPerPixel(PixelFormat format) {
    return format == PixelFormat::Rgba8 ? 4 : format == PixelFormat::Rgb8 ? 3 : 1;
}

/// A picture in ordinary memory. Row 0 is the bottom one; rows follow each other without gaps.
/// A value: copies are copies. Any thread may work with its own.
class Image {
public:
    /// The longest side of a picture, and the most pixels, that a file may bring.
    static constexpr int maxSide = 16384;
    static constexpr int maxPixels = 1 << 26;

    Image() = default;
    /// Transparent black.
    Image(int width, int height, PixelFormat format = PixelFormat::Rgba8);

    int Width() const { return width; }
    int Height() const { return height; }
    PixelFormat Format() const { return format; }
    bool IsEmpty() const { return bytes.empty(); }

    std::span<const std::uint8_t> Bytes() const { return bytes; }
    std::span<std::uint8_t> Bytes() { return bytes; }
    /// Channels that the format lacks read as 0, alpha as 255; of one channel, red is it.
    Color32 Pixel(int x, int y) const;
    void SetPixel(int x, int y, Color32 color);

    Image Converted(PixelFormat newFormat) const;
    /// Copies a picture into this one; what does not fit is left out.
    void Put(const Image& part, int x, int y);

    /// Reads PNG or JPEG, whichever it is. Throws a FormatError that begins with the given name.
    static Image Decode(std::span<const std::byte> file, std::string_view name);
    /// The same from a path; throws an IoError when the file cannot be read.
    static Image Load(const std::string& path);

    /// Quick rather than small: a frame of the game takes about 60 ms, so do it on a worker.
    std::vector<std::byte> EncodePng() const;
    /// Quality from 1 to 100. Leaves alpha out.
    std::vector<std::byte> EncodeJpg(int quality = 90) const;
    /// Replaces the file; throws an IoError when that fails.
    void SavePng(const std::string& path) const;

private:
    const std::uint8_t* At(int x, int y) const;

    int width = 0;
    int height = 0;
    PixelFormat format = PixelFormat::Rgba8;
    std::vector<std::uint8_t> bytes;
};

}  // namespace Engine
