/*
 * Remembers the modes of the display and switches between the default one and the best 4K one.
 * CollectDisplayModes has to run first, as Set4KMode does nothing while no 4K mode is known.
 */
#include "zelk/app/display/DisplayAndroidExt.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "zelk/app/display/ScreenResolutionManager.h"

namespace Zelk {

using namespace Engine;

void DisplayAndroidExt::CollectDisplayModes() {
    // The default mode doubles as the mark that the display was already looked at.
    if (defaultDisplayMode) return;
    defaultDisplayMode = Device::Current().GetDisplayMode();
    displayModes = Device::Current().DisplayModes();
    for (const DisplayMode& mode : displayModes) {
        auto [width, height] = mode.size;
        Log::Information(Format("mode {0} {1}x{2}:{3}", mode.id, width, height, mode.refreshRate));
        // The longer side decides, so 3840x2160 and 2160x3840 both count, but 5120x2880 does not.
        // Among equal refresh rates the first mode stays.
        bool is4K = std::max(width, height) >= 3840 && std::max(width, height) < 5000;
        float best = _4kDisplayMode ? _4kDisplayMode->refreshRate : 0;
        if (is4K && mode.refreshRate > best) _4kDisplayMode = mode;
    }
}

void DisplayAndroidExt::Set4KMode(bool on) {
    if (!_4kDisplayMode || !Device::Current().IsHandheld()) return;
    const DisplayMode& mode = on ? *_4kDisplayMode : *defaultDisplayMode;
    Device::Current().SetDisplayMode(mode.id);
    ScreenResolutionManager::Instance()->ChangeDisplayMode(*defaultDisplayMode, mode);
}

void DisplayAndroidExt::Reset() {
    displayModes.clear();
    defaultDisplayMode.reset();
    _4kDisplayMode.reset();
}

}  // namespace Zelk
