/*
 * Turns the bytes of a glTF model, plain JSON or the binary container, into lists of numbers and
 * pictures whose bounds are checked before use. The constructor splits the container, parses the
 * JSON and then opens the buffers, in this order, since each step needs the one before. GetNumbers
 * and GetImage follow the references of the JSON through Follow, Length and GetBuffer, which
 * refuse bad values with a FormatError that begins with the file's name. The GltfNumbers handed
 * out point into those buffers, so they must not outlive this object or the bytes it was given.
 */
#include "engine/models/detail/GltfBuffers.h"

#include <cstring>

#include "engine/base/Base64.h"
#include "engine/base/Errors.h"

namespace Engine {
namespace {

// Two to the 31st, the limit for the file and for each length read by Length. Products of two such
// numbers still fit into 64 bits.
constexpr std::size_t longestFile = std::size_t(1) << 31;

// Numbers of glTF for the kinds of numbers.
enum NumberType {
    SignedByte = 5120,
    Byte = 5121,
    SignedShort = 5122,
    Short = 5123,
    Integer = 5125,
    Float = 5126
};

std::size_t SizeOf(int type) {
    switch (type) {
        case SignedByte:
        case Byte:
            return 1;
        case SignedShort:
        case Short:
            return 2;
        case Integer:
        case Float:
            return 4;
        default:
            return 0;
    }
}

// Zero for an unknown name, as in SizeOf. GetNumbers multiplies both results, so one zero is
// enough to refuse the list.
int WidthOf(std::string_view type) {
    if (type == "SCALAR") return 1;
    if (type == "VEC2") return 2;
    if (type == "VEC3") return 3;
    if (type == "VEC4") return 4;
    if (type == "MAT4") return 16;
    return 0;
}

template <class T>
T Load(const char* place) {
    T value;
    // Copied, because a list may start at an address that is not aligned for T.
    std::memcpy(&value, place, sizeof value);
    return value;
}

}  // namespace

// Checks no bounds: item must be below count and part below width. With floats in VEC3 and a
// stride of 12, part 1 of item 2 lies at 2 * 12 + 1 * 4 = 28.
float GltfNumbers::Number(std::size_t item, int part) const {
    const char* place = data + item * stride + std::size_t(part) * SizeOf(type);
    switch (type) {
        case Float:
            return Load<float>(place);
        case Byte:
            return Load<std::uint8_t>(place) / (isNormalized ? 255.f : 1.f);
        case Short:
            return Load<std::uint16_t>(place) / (isNormalized ? 65535.f : 1.f);
        case SignedByte:
            // The signed types reach one step further down than up: -128 / 127 is about -1.008, so
            // it is held at -1.
            return isNormalized ? std::max(Load<std::int8_t>(place) / 127.f, -1.f) : Load<std::int8_t>(place);
        case SignedShort:
            return isNormalized ? std::max(Load<std::int16_t>(place) / 32767.f, -1.f)
                                : Load<std::int16_t>(place);
        default:
            return float(Load<std::uint32_t>(place));
    }
}

// Goes by the size alone, so a signed byte of -1 comes out as 255.
std::uint32_t GltfNumbers::Index(std::size_t item) const {
    const char* place = data + item * stride;
    std::size_t size = SizeOf(type);
    return size == 1   ? Load<std::uint8_t>(place)
           : size == 2 ? Load<std::uint16_t>(place)
                       : Load<std::uint32_t>(place);
}

GltfBuffers::GltfBuffers(std::string_view bytes, std::string_view file, const ModelFile::OpenFile& openFile)
    : file(file), openFile(openFile) {
    if (bytes.size() > longestFile) Fail("too long");
    std::string_view binaryPart;
    if (bytes.starts_with("glTF")) {
        // Twelve bytes of header, then parts: length, kind, content. The first holds the text.
        auto part = [&](std::size_t start, std::string_view kind) -> std::string_view {
            // An absent part is empty, and only one that claims too much is an error. The size
            // test also keeps the subtraction below from wrapping round.
            if (bytes.size() < start + 8 || bytes.substr(start + 4, 4) != kind) return {};
            std::size_t length = Load<std::uint32_t>(bytes.data() + start);
            if (length > bytes.size() - start - 8) Fail("the file is cut off");
            return bytes.substr(start + 8, length);
        };
        if (bytes.size() < 12 || Load<std::uint32_t>(bytes.data() + 4) != 2) Fail("not of glTF version 2");
        std::string_view text = part(12, "JSON");
        if (text.empty()) Fail("the file is cut off");
        // 20 is the header of 12 bytes and the 8 before the text. The length 4 is given because
        // the kind ends in a zero byte, where a plain literal would stop.
        binaryPart = part(20 + text.size(), std::string_view("BIN\0", 4));
        json = ReadJson(text, file);
    } else {
        json = ReadJson(bytes, file);
    }
    if (!json.IsMap() || !json.TryFind("asset")) Fail("no glTF file");
    OpenBuffers(binaryPart);
}

void GltfBuffers::Fail(const std::string& what) const { throw FormatError(file + ": " + what); }

std::string GltfBuffers::Open(const std::string& uri) const {
    if (uri.starts_with("data:")) {
        std::size_t start = uri.find(";base64,");
        if (start == std::string::npos) Fail("data is written in an unknown way");
        try {
            // Skips the 8 characters of ";base64,". In "data:;base64,AAAA" start is 5 and the
            // content begins at 13.
            std::vector<std::uint8_t> bytes = FromBase64(std::string_view(uri).substr(start + 8));
            return {bytes.begin(), bytes.end()};
        } catch (const FormatError& error) {
            // Thrown again so that the message names the file.
            Fail(error.what());
        }
    }
    if (!openFile) Fail("needs the file \"" + uri + "\"");
    return openFile(uri);
}

void GltfBuffers::OpenBuffers(std::string_view binaryPart) {
    const Data* list = json.TryFind("buffers");
    if (!list) return;
    // The views point into the texts, which must not move.
    opened.reserve(list->Count());
    for (const Data& buffer : list->Items()) {
        if (const Data* uri = buffer.TryFind("uri"))
            buffers.push_back(opened.emplace_back(Open(uri->AsText())));
        else
            buffers.push_back(buffers.empty() ? binaryPart : std::string_view());
    }
}

double GltfBuffers::Number(const Data& data, std::string_view entry, double otherwise) const {
    const Data* found = data.TryFind(entry);
    return found ? found->AsNumber() : otherwise;
}

const Data& GltfBuffers::Follow(const Data& index, std::string_view list) const {
    const Data* items = json.TryFind(list);
    std::int64_t number = index.AsInteger();
    if (!items || number < 0 || std::size_t(number) >= items->Count())
        Fail("there is no item " + std::to_string(number) + " in \"" + std::string(list) + "\"");
    return items->Items()[std::size_t(number)];
}

const Data* GltfBuffers::TryFollow(const Data& data, std::string_view entry, std::string_view list) const {
    const Data* index = data.TryFind(entry);
    return index ? &Follow(*index, list) : nullptr;
}

std::size_t GltfBuffers::Length(const Data& data, std::string_view entry, std::size_t otherwise) const {
    const Data* found = data.TryFind(entry);
    if (!found) return otherwise;
    // Limited here, so that no sum below can overflow.
    std::int64_t number = found->AsInteger();
    if (number < 0 || std::size_t(number) > longestFile) Fail("a length is impossible");
    return std::size_t(number);
}

std::string_view GltfBuffers::GetBuffer(const Data& view) const {
    std::size_t buffer = std::size_t(view.Get("buffer").AsInteger());
    // A negative number has become a huge one by the cast, so this one comparison catches it too.
    if (buffer >= buffers.size()) Fail("a buffer is missing");
    return buffers[buffer];
}

Image GltfBuffers::GetImage(const Data& image) const {
    std::string beside;
    std::string_view bytes;
    if (const Data* uri = image.TryFind("uri")) {
        // beside owns the text and is declared outside the branch, so that the view lives until
        // the picture is decoded.
        bytes = beside = Open(uri->AsText());
    } else {
        const Data& view = Follow(image.Get("bufferView"), "bufferViews");
        std::size_t start = Length(view, "byteOffset", 0), length = Length(view, "byteLength", 0);
        bytes = GetBuffer(view);
        if (start + length > bytes.size()) Fail("a picture reaches past the end");
        bytes = bytes.substr(start, length);
    }
    return Image::Decode(std::as_bytes(std::span(bytes)), file + ": a picture");
}

GltfNumbers GltfBuffers::GetNumbers(const Data& accessor) const {
    const Data* view = TryFollow(accessor, "bufferView", "bufferViews");
    if (!view || accessor.TryFind("sparse")) Fail("sparse lists of numbers are not supported");

    GltfNumbers numbers;
    numbers.type = int(Length(accessor, "componentType", 0));
    numbers.width = WidthOf(accessor.Get("type").AsText());
    // Zero when the type or the width is unknown, and also when componentType is missing.
    std::size_t size = SizeOf(numbers.type) * std::size_t(numbers.width);
    if (size == 0) Fail("a list of numbers is of an unknown type");
    const Data* normalized = accessor.TryFind("normalized");
    numbers.isNormalized = normalized && normalized->AsBool();
    numbers.count = Length(accessor, "count", 0);
    numbers.stride = Length(*view, "byteStride", size);
    if (numbers.stride < size) Fail("a list of numbers overlaps itself");

    std::string_view buffer = GetBuffer(*view);
    std::size_t start = Length(*view, "byteOffset", 0) + Length(accessor, "byteOffset", 0);
    // The last item needs its size, not a whole stride: 3 items of 12 bytes from 36 on end at 36 +
    // 2 * 12 + 12 = 72. An empty list is refused first, since count - 1 would wrap round.
    if (numbers.count == 0 || start + (numbers.count - 1) * numbers.stride + size > buffer.size())
        Fail("a list of numbers is empty or reaches past the end");
    numbers.data = buffer.data() + start;
    return numbers;
}

}  // namespace Engine
