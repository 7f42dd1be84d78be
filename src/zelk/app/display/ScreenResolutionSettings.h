#pragma once

#include "zelk/core/numbers/Size2D.h"
#include "zelk/save_data/records/SerializableSingleton.h"

namespace Zelk {

/// The window that the player wants on a desktop. ScreenResolutionManager::ApplyFullScreen brings it about.
class ScreenResolutionSettings final : public SerializableSingleton<ScreenResolutionSettings> {
public:
    static const Type<ScreenResolutionSettings> type;

    /// Of the window, in pixels.
    Size2D Size() const { return {width, height}; }
    void SetSize(Size2D size) {
        SetValue(width, size.width);
        SetValue(height, size.height);
    }
    bool FullScreen() const { return fullscreen; }
    void SetFullScreen(bool isFull) { SetValue(fullscreen, isFull); }

private:
    std::int32_t width = 1280;
    std::int32_t height = 720;
    bool fullscreen = false;
};

}  // namespace Zelk
