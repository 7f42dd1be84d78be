#pragma once

#include <cstdint>
#include <string>

namespace Zelk {

/// A real file with what the fuzzer does to it, so that it never begins with mere noise: four bytes each say
/// what is written where; the first two say how much of the file there is.
inline std::string Damage(std::string file, const std::uint8_t* input, std::size_t size) {
    if (size >= 2 && input[1] != 0) file.resize(file.size() * input[0] / 255 + input[1] % 4);
    for (std::size_t i = 2; i + 4 <= size && !file.empty(); i += 4) {
        std::size_t offset = std::size_t(input[i] | input[i + 1] << 8 | input[i + 2] << 16) % file.size();
        file[offset] = char(input[i + 3]);
    }
    return file;
}

}  // namespace Zelk
