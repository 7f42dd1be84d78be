#pragma once

#include "Samples.h"

namespace Sounds {

/// A room that dies away within so many seconds. Answers only what the room adds, and that is longer than
/// what was played in it.
Stereo AddRoom(const Stereo& played, float seconds);

}  // namespace Sounds
