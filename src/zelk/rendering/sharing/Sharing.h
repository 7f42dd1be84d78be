#pragma once

#include <string>

#include "engine/graphics/Texture2D.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Sends a picture or a film with a text to other people, by the sheet that phones have for that. A desktop
/// has none: there the player finds what he has saved in his own folders.
class Sharing {
public:
    static bool IsEnable();
    // True only when the sheet has taken it.
    static bool ShareImage(const Ref<Texture2D>& image, const std::string& text);
    static bool ShareVideo(const std::string& path, const std::string& text);
};

}  // namespace Zelk
