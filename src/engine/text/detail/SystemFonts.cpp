/*
 * Walks the usual font folders and the user's own one, drops files whose names speak of another
 * style, and returns the rest in order of preference. Collect gathers paths without any order;
 * ListSystemFonts then sorts by Rank and cuts the list, so the cut takes away the least wanted.
 */
#include "engine/text/detail/SystemFonts.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>

namespace Engine::Detail {
namespace {

namespace fs = std::filesystem;

/// Fonts in colour have no outlines to measure distances from.
constexpr std::string_view unwanted[] = {"Bold",  "Italic", "Oblique",   "Light", "Thin", "Black",
                                         "Heavy", "Medium", "Condensed", "Mono",  "Color"};
constexpr std::string_view wanted[] = {"JP", "CJK", "Gothic", "Sans"};

/// A machine may have thousands; the first that suit will do.
constexpr std::size_t most = 200;

// The number of the first wanted word found anywhere in the path, folders included: "JP" gives 0,
// "Sans" alone 3, and none gives 4, which sorts last.
std::size_t Rank(const std::string& path) {
    std::size_t rank = 0;
    while (rank < std::size(wanted) && path.find(wanted[rank]) == std::string::npos) rank++;
    return rank;
}

void Collect(const fs::path& folder, std::vector<std::string>& paths) {
    std::error_code error;
    // A folder that isn't there sets the error, and the loop ends before its first step.
    fs::recursive_directory_iterator entry(folder, fs::directory_options::skip_permission_denied, error);
    for (; !error && entry != fs::recursive_directory_iterator(); entry.increment(error)) {
        fs::path ending = entry->path().extension();
        if (ending != ".ttf" && ending != ".otf" && ending != ".ttc") continue;
        std::string name = entry->path().filename().string();
        if (std::ranges::none_of(unwanted, [&](auto word) { return name.find(word) != name.npos; }))
            paths.push_back(entry->path().string());
    }
}

}  // namespace

std::vector<std::string> ListSystemFonts() {
    std::vector<std::string> paths;
    for (const char* folder : {"/usr/share/fonts", "/usr/local/share/fonts", "/system/fonts"})
        Collect(folder, paths);
    if (const char* home = std::getenv("HOME")) Collect(fs::path(home) / ".local/share/fonts", paths);
    // Equal ranks go by path, so the order doesn't hang on how the folders list their files.
    std::ranges::sort(paths, {}, [](const std::string& path) { return std::pair(Rank(path), path); });
    if (paths.size() > most) paths.resize(most);
    return paths;
}

}  // namespace Engine::Detail
