#pragma once

#include <optional>
#include <vector>

#include "engine/device/Device.h"

namespace Zelk {

/// The modes of a phone's or a television's display, and the change to a very fine one. Main thread only. The
/// player of a desktop decides about his display himself, so nothing changes there.
class DisplayAndroidExt {
public:
    /// Looks at the display, once. Before that there are no modes.
    static void CollectDisplayModes();
    static const std::vector<Engine::DisplayMode>& DisplayModes() { return displayModes; }
    /// The one that the display had then.
    static const std::optional<Engine::DisplayMode>& GetDefaultMode() { return defaultDisplayMode; }
    static const std::optional<Engine::DisplayMode>& Get4KMode() { return _4kDisplayMode; }
    static bool IsSupported4KMode() { return _4kDisplayMode.has_value(); }
    /// Or back to the default mode. The game draws as finely as the display then shows.
    static void Set4KMode(bool on);
    /// For tests: the display was not looked at yet.
    static void Reset();

private:
    static inline std::vector<Engine::DisplayMode> displayModes;
    static inline std::optional<Engine::DisplayMode> defaultDisplayMode;
    static inline std::optional<Engine::DisplayMode> _4kDisplayMode;
};

}  // namespace Zelk
