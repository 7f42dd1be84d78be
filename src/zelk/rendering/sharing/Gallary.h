#pragma once

#include <string>

#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The player's own pictures and films.
class Gallary {
public:
    static bool IsEnable() { return true; }
    // True only when the picture has arrived there.
    static bool SaveToCameraRoll(const Ref<Texture2D>& image);
    static bool SaveToCameraRoll(const std::string& path);
};

}  // namespace Zelk
