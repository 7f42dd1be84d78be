#include "engine/graphics/detail/Files.h"

#include <fstream>

#include "engine/base/Errors.h"

namespace Engine::Detail {

std::vector<std::byte> ReadFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
    // A folder opens, but cannot be read.
    if (!file.is_open() || file.bad()) throw IoError(path + ": cannot be read");
    const std::byte* begin = reinterpret_cast<const std::byte*>(bytes.data());
    return {begin, begin + bytes.size()};
}

void WriteFile(const std::string& path, std::span<const std::byte> bytes) {
    std::ofstream file(path, std::ios::binary | std::ios::trunc);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    file.close();
    if (!file) throw IoError(path + ": cannot be written");
}

}  // namespace Engine::Detail
