#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk {

/// What one version of a key is called in its box: the key, and the minute when the version was begun, such
/// as "Settings@2403050709".
class VersionName {
public:
    static std::string Make(const std::string& key, std::int64_t date);
    /// Empty when the name is not that of a version.
    static std::optional<std::string> TryGetKey(std::string_view name);
    /// Empty also when there is no such minute.
    static std::optional<std::int64_t> TryGetDate(std::string_view name);
};

}  // namespace Zelk
