#pragma once

#include <string>

namespace Engine {

/// For runs without a player: while it is there, the program keeps its data in a new folder, which goes with
/// it, and leaves alone what the player has.
class TemporaryDataFolder {
public:
    TemporaryDataFolder();
    TemporaryDataFolder(const TemporaryDataFolder&) = delete;
    ~TemporaryDataFolder();

private:
    std::string path;
};

}  // namespace Engine
