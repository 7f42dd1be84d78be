#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/audio/SoundReader.h"
#include "engine/base/Function.h"

namespace Engine {

/// What voices play, shared by all of them and by the clip. Never changes.
struct Sound {
    std::string path;
    int rate = 0;
    int channels = 0;
    /// In frames, at least one.
    std::int64_t length = 0;
    /// Empty when it is read while it plays.
    std::vector<float> samples;
    /// Begins to read it for one voice. Throws when that is not possible.
    Function<std::unique_ptr<SoundReader>()> open = {};
};

}  // namespace Engine
