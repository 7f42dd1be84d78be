#include <SDL.h>

#include <algorithm>
#include <cstdlib>

#include "engine/base/Errors.h"
#include "engine/base/Time.h"
#include "engine/graphics/detail/GlContext.h"

namespace Engine::Detail {
namespace {

class WindowContext final : public GlContext {
public:
    explicit WindowContext(const DeviceOptions& options) {
        // Wayland's library complains in words of its own where its folder is not known.
        bool hasFolder = std::getenv("XDG_RUNTIME_DIR");
        if (!hasFolder) setenv("XDG_RUNTIME_DIR", "/", 0);
        bool hasVideo = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
        if (!hasFolder) unsetenv("XDG_RUNTIME_DIR");
        Check(hasVideo);
        // Where there is no display, SDL may choose a driver that shows nothing, and report success.
        std::string driver = SDL_GetCurrentVideoDriver();
        const char* wanted = SDL_getenv("SDL_VIDEODRIVER");
        if ((driver == "offscreen" || driver == "dummy") && (!wanted || !*wanted)) {
            Close();
            throw IoError("There is no display to open a window on (only SDL's invisible \"" + driver +
                          "\" driver); use --headless to run without a window.");
        }
        // The desktop would switch its effects off for all windows.
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
        if (isChecked) SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, SDL_GL_CONTEXT_DEBUG_FLAG);
        // Pictures are copied there complete: no depth, no smoothing, no alpha.
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        if (options.isFullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
        // Its title bar, with the way back, must not lie beyond the display's edge.
        constexpr int titleBar = 40;
        SDL_Rect room{0, 0, options.width, options.height + titleBar};
        SDL_GetDisplayUsableBounds(0, &room);
        int width = std::min(options.width, room.w), height = std::min(options.height, room.h - titleBar);
        bool isCut = width < options.width || height < options.height, isOnWayland = driver == "wayland";
        if (isCut && !isOnWayland) flags |= SDL_WINDOW_MAXIMIZED;
        window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  width, height, flags);
        Check(window);
        context = SDL_GL_CreateContext(window);
        Check(context);
        Check(SDL_GL_MakeCurrent(window, context) == 0);
        if (isCut && isOnWayland) {
            // There the first picture still has the size from before, and some displays end a program whose
            // picture does not fill its maximised window.
            SDL_GL_SwapWindow(window);
            SDL_MaximizeWindow(window);
        }
        SetVerticalSync(1);
    }
    ~WindowContext() override { Close(); }

    void Show() override { SDL_GL_SwapWindow(window); }
    void SetVerticalSync(int frames) override {
        if (std::exchange(displayFrames, frames) != frames) SDL_GL_SetSwapInterval(frames);
    }
    void SetFramerate(float newFramerate) override { framerate = newFramerate; }
    /// The display makes us wait, but not with every driver, nor for a window that is hidden.
    void Wait() override {
        double frame = framerate > 0 ? 1 / framerate : 0;
        if (displayFrames > 0) {
            SDL_DisplayMode mode{};
            SDL_GetCurrentDisplayMode(std::max(SDL_GetWindowDisplayIndex(window), 0), &mode);
            // A little too short, so that nothing is added where the display does make us wait.
            frame = 0.95 * displayFrames / (mode.refresh_rate > 0 ? mode.refresh_rate : 60);
        }
        double now = Clock::Current().Seconds();
        // What is late may be made up for, but not for long.
        nextFrame = std::max(nextFrame + frame, now - 2 * frame);
        if (nextFrame > now) Clock::Current().Sleep(nextFrame - now);
    }
    int Width() const override { return Size().first; }
    int Height() const override { return Size().second; }

private:
    std::pair<int, int> Size() const {
        std::pair<int, int> size;
        SDL_GL_GetDrawableSize(window, &size.first, &size.second);
        return size;
    }

    void Check(bool isFine) {
        if (isFine) return;
        std::string reason = SDL_GetError();
        Close();
        throw IoError("No window can be opened: " + reason + ".");
    }

    void Close() {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        context = nullptr;
        window = nullptr;
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    int displayFrames = 0;
    float framerate = 0;
    double nextFrame = 0;  // When it may begin.
};

}  // namespace

std::unique_ptr<GlContext> OpenWindowContext(const DeviceOptions& options) {
    return std::make_unique<WindowContext>(options);
}

}  // namespace Engine::Detail
