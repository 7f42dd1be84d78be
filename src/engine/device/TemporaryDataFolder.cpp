/*
 * Makes a new folder and names it in XDG_DATA_HOME, so it has to be there before anyone looks that
 * variable up.
 */
#include "engine/device/TemporaryDataFolder.h"

#include <cstdlib>
#include <filesystem>

#include "engine/base/Errors.h"

namespace Engine {

TemporaryDataFolder::TemporaryDataFolder()
    : path((std::filesystem::temp_directory_path() / "toy-railway-XXXXXX").string()) {
    if (!mkdtemp(path.data())) throw IoError("There is no place for temporary data: " + path);
    setenv("XDG_DATA_HOME", path.c_str(), true);
}

TemporaryDataFolder::~TemporaryDataFolder() {
    std::error_code ignored;
    // With an error code this does not throw, as suits a destructor.
    std::filesystem::remove_all(path, ignored);
}

}  // namespace Engine
