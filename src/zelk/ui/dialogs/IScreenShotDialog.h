#pragma once

#include <string_view>

#include "engine/base/Object.h"
#include "engine/graphics/Fwd.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What the game's dialog for sharing pictures and films can do. DialogLayer shows it.
class IScreenShotDialog {
public:
    virtual void StartCaptureScreenShot(const Ref<Texture2D>& picture) = 0;
    virtual void ShowYoutube(std::string_view url) = 0;
    virtual void ShowRecordedVideo(std::string_view text) = 0;

protected:
    ~IScreenShotDialog() = default;
};

}  // namespace Zelk
