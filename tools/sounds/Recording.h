#pragma once

#include <vector>

namespace Engine {
class Data;
}

namespace Sounds {

/// Plays a score and answers left and right by turns.
std::vector<float> Record(const Engine::Data& sound, const Engine::Data& instruments);

}  // namespace Sounds
