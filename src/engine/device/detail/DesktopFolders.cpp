/*
 * Finds folders from environment variables, the account database and a settings file, looks up
 * programs along PATH, and copies files under a free name. The base folders fall back to Home(),
 * and the user folders build on both: on a base folder to find user-dirs.dirs, and on Home() for
 * the $HOME in its lines. No path is cached, so a change of the environment counts from the next
 * call on.
 */
#include "engine/device/detail/DesktopFolders.h"

#include <pwd.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "engine/base/Errors.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

namespace Engine::Detail {
namespace {

namespace fs = std::filesystem;

// Tries HOME, then the account's folder, then the temporary folder. HOME is believed without a
// look at the disk; the account's folder must exist.
fs::path Home() {
    const char* home = std::getenv("HOME");
    if (home && *home == '/') return home;
    // Whoever starts the game in an empty environment has a home all the same.
    passwd account{}, *found = nullptr;
    char texts[4096];
    // Without an entry for the user, found stays null. Its strings lie in texts, so the path has
    // to be built before this function returns.
    getpwuid_r(getuid(), &account, texts, sizeof texts, &found);
    std::error_code ignored;
    if (found && fs::is_directory(found->pw_dir, ignored)) return found->pw_dir;
    static std::once_flag told;
    std::call_once(told, [] {
        Log::Error("There is no home folder. What the player has is kept in " +
                   fs::temp_directory_path().string() + ", which the system may empty.");
    });
    return fs::temp_directory_path();
}

}  // namespace

std::string FindBaseFolder(const char* variable, std::string_view belowHome) {
    // Relative paths do not count there.
    const char* folder = std::getenv(variable);
    // An empty variable begins with its closing zero and so falls back like an unset one.
    return folder && *folder == '/' ? folder : (Home() / belowHome).string();
}

std::string FindUserFolder(std::string_view kind, std::string_view belowHome) {
    // Lines of the file are XDG_PICTURES_DIR="$HOME/Pictures", or with a path from the root.
    std::string wanted = "XDG_" + std::string(kind) + "_DIR=\"";
    // If the file is missing, the loop reads no line and the default below applies.
    std::ifstream file(FindBaseFolder("XDG_CONFIG_HOME", ".config") + "/user-dirs.dirs");
    for (std::string line; std::getline(file, line);) {
        std::size_t end = line.rfind('"');
        // Without a closing quote, rfind meets the opening one: at 17 for PICTURES, where wanted
        // has 18 characters. Such a line is passed over.
        if (!line.starts_with(wanted) || end < wanted.size()) continue;
        std::string folder = line.substr(wanted.size(), end - wanted.size());
        if (folder.starts_with("$HOME/")) return (Home() / folder.substr(6)).string();
        if (folder.starts_with('/')) return folder;
    }
    return (Home() / belowHome).string();
}

bool HasProgram(std::string_view name) {
    const char* variable = std::getenv("PATH");
    std::string_view folders = variable ? variable : "";
    while (!folders.empty()) {
        // With "/bin:/usr/bin", end is 4 and five characters go; then end is 8, the whole rest,
        // and the loop stops.
        std::size_t end = std::min(folders.find(':'), folders.size());
        fs::path program = fs::path(folders.substr(0, end)) / name;
        if (access(program.c_str(), X_OK) == 0) return true;
        folders.remove_prefix(std::min(end + 1, folders.size()));
    }
    return false;
}

std::string CopyInto(const std::string& folder, const std::string& file, bool isFlushed) {
    try {
        fs::create_directories(folder);
        fs::path source = file;
        fs::path target = fs::path(folder) / source.filename();
        for (int number = 2; fs::exists(target); number++) {
            target = fs::path(folder) / source.stem();
            target += " (" + std::to_string(number) + ")" + source.extension().string();
        }
        try {
            fs::copy_file(source, target);
            // First the contents, then the folder, which holds the new name.
            if (isFlushed) Files::Flush(target.string()), Files::Flush(folder);
        } catch (...) {
            // No half a picture.
            std::error_code ignored;
            fs::remove(target, ignored);
            throw;
        }
        return target.string();
    } catch (const fs::filesystem_error& error) {
        throw IoError(file + " cannot be copied to " + folder + ": " + error.code().message());
    }
}

}  // namespace Engine::Detail
