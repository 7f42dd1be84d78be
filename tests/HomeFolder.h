#pragma once

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// While it is there, the player's own folders are below the test's data.
class HomeFolder {
public:
    HomeFolder() {
        for (const char* variable : {"HOME", "XDG_CONFIG_HOME"}) {
            const char* value = std::getenv(variable);
            before.emplace_back(variable, value ? std::optional<std::string>(value) : std::nullopt);
            setenv(variable, std::getenv("XDG_DATA_HOME"), true);
        }
    }
    HomeFolder(const HomeFolder&) = delete;
    ~HomeFolder() {
        for (const auto& [variable, value] : before)
            value ? setenv(variable, value->c_str(), true) : unsetenv(variable);
    }
    std::size_t CountPictures() const {
        std::filesystem::path folder = std::string(std::getenv("HOME")) + "/Pictures";
        if (!std::filesystem::exists(folder)) return 0;
        std::filesystem::recursive_directory_iterator files(folder);
        return std::size_t(std::count_if(begin(files), end(files), [](const auto& file) {
            return file.is_regular_file() && file.file_size() > 1000;
        }));
    }

private:
    std::vector<std::pair<const char*, std::optional<std::string>>> before;
};
