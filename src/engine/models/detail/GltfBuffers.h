#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Data.h"
#include "engine/graphics/Image.h"
#include "engine/models/ModelFile.h"

namespace Engine {

/// A list of numbers inside a glTF buffer. Reading below `count` is always inside the buffer.
struct GltfNumbers {
    const char* data = nullptr;
    std::size_t stride = 0;
    std::size_t count = 0;
    int type = 0;
    int width = 0;
    bool isNormalized = false;

    float Number(std::size_t item, int part) const;
    /// For whole numbers without a sign.
    std::uint32_t Index(std::size_t item) const;
    Vector3 Vector(std::size_t item) const { return {Number(item, 0), Number(item, 1), Number(item, 2)}; }
};

/// The lists of a glTF file with every reference checked, and its buffers.
class GltfBuffers {
public:
    /// What is passed must outlive this.
    GltfBuffers(std::string_view bytes, std::string_view file, const ModelFile::OpenFile& openFile);

    const Data& Json() const { return json; }
    [[noreturn]] void Fail(const std::string& what) const;

    /// The entry's number when it is there, or else the given one.
    double Number(const Data& data, std::string_view entry, double otherwise) const;
    /// Which item of one of the file's lists an entry names; null when the entry is missing.
    const Data* TryFollow(const Data& data, std::string_view entry, std::string_view list) const;
    const Data& Follow(const Data& index, std::string_view list) const;

    GltfNumbers GetNumbers(const Data& accessor) const;
    Image GetImage(const Data& image) const;

private:
    /// Stands in the text itself, or in a file beside the model.
    std::string Open(const std::string& uri) const;
    std::string_view GetBuffer(const Data& view) const;
    std::size_t Length(const Data& data, std::string_view entry, std::size_t otherwise) const;
    void OpenBuffers(std::string_view binaryPart);

    std::string file;
    const ModelFile::OpenFile& openFile;
    Data json;
    std::vector<std::string> opened;
    std::vector<std::string_view> buffers;
};

}  // namespace Engine
