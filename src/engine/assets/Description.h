#pragma once

#include "engine/assets/Assets.h"

namespace Engine {

/// Reads a file that people write, such as a scene. Mistakes name it as it lies in the sources, where one
/// edits it: "content/scenes/Home.yaml:12". The game reads a copy beside the program.
Data ReadDescription(const AssetFile& file);

}  // namespace Engine
