#pragma once

#include <string>

#include "core/Fwd.h"
#include "engine/graphics/Texture2D.h"

namespace Zelk {

/// Sends a picture or a film to other people. This device has no way to do so: every answer is no, and no
/// callback is called.
class Sharing {
public:
    static bool IsEnable() { return false; }
    static bool ShareImage(const Ref<Texture2D>&, const std::string& /*text*/, Function<void()>) {
        return false;
    }
    static bool ShareVideo(const std::string& /*path*/, const std::string& /*text*/, Function<void()>) {
        return false;
    }
};

}  // namespace Zelk
