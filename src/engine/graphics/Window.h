#pragma once

#include <string_view>

#include "engine/base/Stream.h"

union SDL_Event;

namespace Engine {

/// The game's window, opened by GraphicsDevice::Start. Without one, changes do nothing.
class Window {
public:
    struct Display {
        int width = 0;
        int height = 0;
        /// 0 when unknown, like the density.
        float refreshRate = 0;
        float dotsPerInch = 0;
    };

    static bool IsOpen();
    static void SetTitle(std::string_view title);
    /// In pixels. Leaves full screen.
    static void SetSize(int width, int height);
    static bool IsFullScreen();
    static void SetFullScreen(bool isFullScreen);
    /// Frames of the display that each picture stays, 0 for no waiting.
    static void SetVerticalSync(int displayFrames);
    /// Whether the display may go to sleep while nobody touches anything.
    static void SetMaySleep(bool maySleep);
    /// Where the window stands. Empty without a window.
    static Display GetDisplay();

    /// Takes in what has happened since the last call, once a frame, and tells everybody who listens.
    static void PumpEvents();
    /// Every event of the system: keys, pointers, gamepads, closing.
    static Observable<const SDL_Event*> OnEvent();
};

}  // namespace Engine
