#include <png.h>

#include <csetjmp>

#include "engine/base/Errors.h"
#include "engine/graphics/detail/PictureFiles.h"

namespace Engine::Detail {

void CheckClaim(std::uint64_t width, std::uint64_t height, std::size_t fileSize, int pixelsPerByte) {
    std::string size = std::to_string(width) + " x " + std::to_string(height);
    if (width < 1 || height < 1) throw FormatError("is a picture of " + size);
    if (width > Image::maxSide || height > Image::maxSide || width * height > Image::maxPixels)
        throw FormatError("is too large: " + size);
    if (width * height / pixelsPerByte > fileSize)
        throw FormatError("claims " + size + " pixels and has too little data");
}

Image DecodePng(std::span<const std::byte> file) {
    png_image reader{};
    reader.version = PNG_IMAGE_VERSION;
    struct Release {
        png_image& reader;
        ~Release() { png_image_free(&reader); }
    } release{reader};

    auto fail = [&] { throw FormatError(std::string("is damaged: ") + reader.message); };
    if (!png_image_begin_read_from_memory(&reader, file.data(), file.size())) fail();
    // The packing makes one byte of 1032 at best. How many bits a pixel has stands at a fixed place.
    static constexpr int channels[] = {1, 1, 3, 1, 2, 1, 4};
    int bits = int(file[24]) * channels[std::min(int(file[25]), 6)];
    CheckClaim(reader.width, reader.height, file.size(), 1032 * 8 / std::max(bits, 1));
    // Files of 16 bits are encoded for display like all others, unless they say otherwise.
    reader.flags |= PNG_IMAGE_FLAG_16BIT_sRGB;
    bool hasAlpha = reader.format & PNG_FORMAT_FLAG_ALPHA;
    reader.format = hasAlpha ? PNG_FORMAT_RGBA : PNG_FORMAT_RGB;
    Image image(int(reader.width), int(reader.height), hasAlpha ? PixelFormat::Rgba8 : PixelFormat::Rgb8);
    // A negative stride puts the file's first row last.
    int stride = image.Width() * BytesPerPixel(image.Format());
    if (!png_image_finish_read(&reader, nullptr, image.Bytes().data(), -stride, nullptr)) fail();
    // Warnings speak of what is merely odd; a picture that was cut short is an error above.
    return image;
}

std::vector<std::byte> EncodePng(const Image& image) {
    std::vector<std::byte> result;
    if (image.IsEmpty()) throw InvalidOperationError("Image.EncodePng: the picture is empty");
    png_structp writer = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(writer);
    int stride = image.Width() * BytesPerPixel(image.Format());
    // The library jumps back here when it fails; nothing below has a destructor.
    if (setjmp(png_jmpbuf(writer))) {
        png_destroy_write_struct(&writer, &info);
        throw Error("Image.EncodePng: libpng failed");
    }
    png_set_write_fn(
        writer, &result,
        [](png_structp source, png_bytep data, std::size_t size) {
            auto& target = *static_cast<std::vector<std::byte>*>(png_get_io_ptr(source));
            const std::byte* bytes = reinterpret_cast<const std::byte*>(data);
            target.insert(target.end(), bytes, bytes + size);
        },
        nullptr);
    int type = image.Format() == PixelFormat::Rgba8  ? PNG_COLOR_TYPE_RGBA
               : image.Format() == PixelFormat::Rgb8 ? PNG_COLOR_TYPE_RGB
                                                     : PNG_COLOR_TYPE_GRAY;
    png_set_IHDR(writer, info, image.Width(), image.Height(), 8, type, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_BASE, PNG_FILTER_TYPE_BASE);
    // A third of the time of the default settings for a few per cent more bytes.
    png_set_compression_level(writer, 3);
    png_set_filter(writer, PNG_FILTER_TYPE_BASE, PNG_FILTER_SUB);
    png_write_info(writer, info);
    for (int row = image.Height() - 1; row >= 0; row--)
        png_write_row(writer, image.Bytes().data() + std::size_t(row) * stride);
    png_write_end(writer, info);
    png_destroy_write_struct(&writer, &info);
    return result;
}

}  // namespace Engine::Detail
