#pragma once

#include <cstddef>
#include <span>
#include <string>
#include <vector>

namespace Engine::Detail {

/// Both throw an IoError that names the file.
std::vector<std::byte> ReadFile(const std::string& path);
void WriteFile(const std::string& path, std::span<const std::byte> bytes);

}  // namespace Engine::Detail
