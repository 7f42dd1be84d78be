#pragma once

#include <string>

namespace Zelk {

/// What the whole project agrees on, from content/settings/Project.yaml: the names of layers, which of them
/// touch, and the scenes that are loaded by number.
class ProjectSettings {
public:
    /// Reads the file and sets up the engine accordingly. Returns the name of the first scene. Throws when
    /// the file is missing or wrong.
    static std::string Apply(const std::string& path);
};

}  // namespace Zelk
