#pragma once

#include <vector>

namespace Engine {
class Data;
}

namespace Sounds {

/// Plays a score (see Score.h) and answers left and right by turns. A description may also say:
///
///     room: 1.4        # Seconds after which the reverb has died away.
///     loudness: -20    # Of the loudest moment, in LUFS.
///     loops: true      # As long as its bars; what rings on at the end is heard at the beginning.
std::vector<float> Record(const Engine::Data& sound, const Engine::Data& instruments);

}  // namespace Sounds
