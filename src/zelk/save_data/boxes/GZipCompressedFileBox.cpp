/*
 * Turns entries into their stored form, a flag byte with the content behind it, and back. Write
 * and Read only wrap the data in a converting object; the work itself is in the two Convert
 * methods.
 */
#include "zelk/save_data/boxes/GZipCompressedFileBox.h"

#include <zlib.h>

#include <algorithm>

#include "engine/base/Errors.h"

namespace Zelk {
namespace {

constexpr std::size_t leastToCompress = 128;
// The added 16 makes zlib write and expect a gzip header and trailer in place of its own.
constexpr int gzipWindow = MAX_WBITS + 16;

/// The flag and a gzip stream; empty when the stream would be longer than the bytes.
std::string TryCompress(std::string_view bytes) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, gzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        return {};
    // All bytes start as 1: the first stays as the flag, and the stream overwrites the rest.
    std::string result(bytes.size() + 1, '\1');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(&result[1]);
    // No more room than the input had. For 200 bytes, a stream of 201 does not fit, deflate stops
    // before Z_STREAM_END, and the result becomes empty.
    stream.avail_out = uInt(bytes.size());
    bool isDone = deflate(&stream, Z_FINISH) == Z_STREAM_END;
    result.resize(isDone ? stream.total_out + 1 : 0);
    deflateEnd(&stream);
    return result;
}

std::string Decompress(std::string_view bytes) {
    z_stream stream{};
    if (inflateInit2(&stream, gzipWindow) != Z_OK) throw FormatError("A saved entry cannot be unpacked.");
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    std::string result;
    int state = Z_OK;
    while (state == Z_OK) {
        // For 100 packed bytes the buffer grows from 464 to 928 to 1856. Resizing may move it, so
        // next_out is set anew in each round, behind the total_out bytes already there.
        result.resize(std::max<std::size_t>(result.size() * 2, bytes.size() * 4 + 64));
        stream.next_out = reinterpret_cast<Bytef*>(&result[stream.total_out]);
        stream.avail_out = uInt(result.size() - stream.total_out);
        state = inflate(&stream, Z_NO_FLUSH);
    }
    result.resize(stream.total_out);
    inflateEnd(&stream);
    // Input that breaks off early lands here too: inflate can get no further and returns
    // Z_BUF_ERROR, which ends the loop.
    if (state != Z_STREAM_END) throw FormatError("A saved entry is damaged.");
    return result;
}

}  // namespace

ByteRange GZipCompressStreamSaveRawData::Convert(const ByteRange& bytes) const {
    std::string result;
    if (bytes.Count() >= leastToCompress) result = TryCompress(bytes.View());
    // Also the way out when zlib could not be set up. 50 bytes are stored as 51.
    if (result.empty()) result.append(1, '\0').append(bytes.View());
    return ByteRange(std::move(result));
}

ByteRange GZipDecompressStreamSaveRawData::Convert(const ByteRange& bytes) const {
    // Even an entry without content is stored with its flag, so there is at least one byte.
    if (bytes.Count() == 0) throw FormatError("A saved entry is damaged.");
    if (bytes.View()[0] == 0) return bytes.Slice(1);
    return ByteRange(Decompress(bytes.View().substr(1)));
}

void GZipCompressedFileBox::Write(const FileBoxKey& name, SaveRawData data) {
    if (!data.RawData())
        throw ArgumentError("GZipCompressedFileBox: '" + name.Value() + "' comes without data.");
    filebox->Write(name, data.With(std::make_shared<GZipCompressStreamSaveRawData>(data.RawData())));
}

SaveRawData GZipCompressedFileBox::Read(const FileBoxKey& name) {
    SaveRawData data = filebox->Read(name);
    if (data.IsEmpty()) return data;
    return data.With(std::make_shared<GZipDecompressStreamSaveRawData>(data.RawData()));
}

}  // namespace Zelk
