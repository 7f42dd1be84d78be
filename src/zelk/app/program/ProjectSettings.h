#pragma once

#include <string>

namespace Zelk {

/// What the whole project agrees on, from content/settings/Project.yaml: the names of layers, which of them
/// touch, the scenes that are loaded by number, and the game's version.
class ProjectSettings {
public:
    /// Reads the file and sets up the engine accordingly. Returns the name of the first scene. Throws when
    /// the file is missing or wrong.
    static std::string Apply(const std::string& path);
    /// Of the game, for players and reports. Empty before Apply.
    static const std::string& Version() { return version; }

private:
    static inline std::string version;
};

}  // namespace Zelk
