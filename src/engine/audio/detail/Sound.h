#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Engine {

/// What voices play, shared by all of them and by the clip. Never changes.
struct Sound {
    std::string path;
    int rate = 0;
    int channels = 0;
    /// In frames, at least one.
    std::int64_t length = 0;
    /// Empty when it is read from its file while it plays.
    std::vector<float> samples;
};

}  // namespace Engine
