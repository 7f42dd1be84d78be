/*
 * Decodes JPEG data into RGB images and encodes them back, all in memory through libjpeg. Both
 * ways turn the rows over, because JPEG starts at the top and Image at the bottom. An error inside
 * the library runs a callback of ErrorReport, which stores the text and jumps to the latest
 * setjmp, where it becomes a C++ exception. That throw runs the local Release object, which frees
 * what the library holds.
 */
#include <cstdio>

#include <csetjmp>

#include <jpeglib.h>

#include <jerror.h>

#include "engine/base/Errors.h"
#include "engine/graphics/detail/PictureFiles.h"

namespace Engine::Detail {
namespace {

/// libjpeg reports errors by calling a function that must not return.
struct ErrorReport : jpeg_error_mgr {
    std::jmp_buf back;
    char text[JMSG_LENGTH_MAX] = "";

    ErrorReport() {
        // Fills in all the default callbacks, so it has to run before the two replacements below.
        jpeg_std_error(this);
        error_exit = [](j_common_ptr common) {
            auto* self = static_cast<ErrorReport*>(common->err);
            self->format_message(common, self->text);
            std::longjmp(self->back, 1);
        };
        // The library would fill up a picture that was cut short with grey. Other oddities do no harm.
        emit_message = [](j_common_ptr common, int) {
            int code = common->err->msg_code;
            if (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER) common->err->error_exit(common);
        };
    }
};

/// Each scan of a progressive file makes work for the whole picture, so a tiny file could ask for hours of
/// it.
void LimitScans(j_common_ptr common) {
    auto* reader = reinterpret_cast<j_decompress_ptr>(common);
    // Scan 50 still passes; the 51st ends the decoding.
    if (reader->input_scan_number > 50) {
        auto* report = static_cast<ErrorReport*>(common->err);
        std::snprintf(report->text, sizeof report->text, "too many scans");
        std::longjmp(report->back, 1);
    }
}

}  // namespace

Image DecodeJpg(std::span<const std::byte> file) {
    Image image;
    ErrorReport report;
    jpeg_progress_mgr progress{};
    progress.progress_monitor = LimitScans;
    jpeg_decompress_struct reader{};
    struct Release {
        jpeg_decompress_struct& reader;
        ~Release() { jpeg_destroy_decompress(&reader); }
    } release{reader};
    reader.err = &report;
    jpeg_create_decompress(&reader);
    // Set only now because jpeg_create_decompress clears the struct, apart from `err` and
    // `client_data`.
    reader.progress = &progress;

    // The library jumps back to these two places; nothing with a destructor begins to live after them.
    if (setjmp(report.back)) throw FormatError(std::string("is damaged: ") + report.text);
    jpeg_mem_src(&reader, reinterpret_cast<const unsigned char*>(file.data()), file.size());
    jpeg_read_header(&reader, TRUE);
    // The size in the header is only a claim, so it is checked before memory is allocated for it.
    CheckClaim(reader.image_width, reader.image_height, file.size(), 1024);
    image = Image(int(reader.image_width), int(reader.image_height), PixelFormat::Rgb8);

    // A second landing place is needed because `image` has changed since the first: after a jump
    // back there its value would be indeterminate, yet its destructor still has to run.
    if (setjmp(report.back)) throw FormatError(std::string("is damaged: ") + report.text);
    // Must stand between reading the header, which picks a default, and starting. Grey files then
    // also arrive as three bytes a pixel.
    reader.out_color_space = JCS_RGB;
    jpeg_start_decompress(&reader);
    while (reader.output_scanline < reader.output_height) {
        // With a height of 4, scanline 0 goes to row 3 and scanline 3 to row 0.
        int row = image.Height() - 1 - int(reader.output_scanline);
        JSAMPROW target = image.Bytes().data() + std::size_t(row) * image.Width() * 3;
        jpeg_read_scanlines(&reader, &target, 1);
    }
    jpeg_finish_decompress(&reader);
    return image;
}

std::vector<std::byte> EncodeJpg(const Image& image, int quality) {
    if (image.IsEmpty()) throw InvalidOperationError("Image.EncodeJpg: the picture is empty");
    ErrorReport report;
    jpeg_compress_struct writer{};
    writer.err = &report;
    // Null and 0 tell jpeg_mem_dest to allocate the memory itself, which the caller must then
    // free.
    unsigned char* buffer = nullptr;
    unsigned long size = 0;
    struct Release {
        jpeg_compress_struct& writer;
        // A reference, since the pointer is still null when Release is built.
        unsigned char*& buffer;
        ~Release() {
            jpeg_destroy_compress(&writer);
            std::free(buffer);
        }
    } release{writer, buffer};
    jpeg_create_compress(&writer);

    if (setjmp(report.back)) throw Error(std::string("Image.EncodeJpg: ") + report.text);
    jpeg_mem_dest(&writer, &buffer, &size);
    writer.image_width = unsigned(image.Width());
    writer.image_height = unsigned(image.Height());
    writer.input_components = 3;
    writer.in_color_space = JCS_RGB;
    // Reads `in_color_space`, so that comes first; it also sets a default quality, so
    // jpeg_set_quality comes after.
    jpeg_set_defaults(&writer);
    jpeg_set_quality(&writer, quality, TRUE);
    jpeg_start_compress(&writer, TRUE);
    for (int row = image.Height() - 1; row >= 0; row--) {
        auto* source =
            const_cast<unsigned char*>(image.Bytes().data() + std::size_t(row) * image.Width() * 3);
        jpeg_write_scanlines(&writer, &source, 1);
    }
    // Writes out the remaining bytes and settles `buffer` and `size`, which are valid for the copy
    // only from here on.
    jpeg_finish_compress(&writer);
    const std::byte* bytes = reinterpret_cast<const std::byte*>(buffer);
    return {bytes, bytes + size};
}

}  // namespace Engine::Detail
