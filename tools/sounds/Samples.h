#pragma once

#include <array>
#include <vector>

namespace Sounds {

/// Samples a second.
constexpr int rate = 48000;

/// Left and right.
using Stereo = std::array<std::vector<float>, 2>;

}  // namespace Sounds
