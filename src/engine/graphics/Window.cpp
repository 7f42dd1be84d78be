/*
 * Opens an SDL window with an OpenGL ES 3.1 context and passes SDL's events on. The shared state
 * is the `window` pointer: WindowContext sets it while opening and clears it in Close, and the
 * functions that work on the window check it first. PumpEvents pushes into the subject that
 * OnEvent hands out.
 */
#include "engine/graphics/Window.h"

#include <SDL.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/graphics/detail/GlContext.h"

namespace Engine {
namespace {

// Owned by the WindowContext, so there can be only one at a time.
SDL_Window* window = nullptr;

// Made on the first call, so listeners can subscribe before a window is open.
Subject<const SDL_Event*>& Events() {
    // Kept until the end: listeners of the last moment may be static, too.
    static auto* events = new Subject<const SDL_Event*>;
    return *events;
}

class WindowContext final : public Detail::GlContext {
public:
    explicit WindowContext(const DeviceOptions& options) {
        Check(SDL_InitSubSystem(SDL_INIT_VIDEO) == 0);
        // Where there is no display, SDL may choose a driver that shows nothing, and report success.
        std::string driver = SDL_GetCurrentVideoDriver();
        const char* wanted = SDL_getenv("SDL_VIDEODRIVER");
        // Somebody who names a driver in SDL_VIDEODRIVER gets it, even an invisible one; an empty
        // value counts as none.
        if ((driver == "offscreen" || driver == "dummy") && (!wanted || !*wanted)) {
            Close();
            throw IoError("There is no display to open a window on (only SDL's invisible \"" + driver +
                          "\" driver); use --headless to run without a window.");
        }
        // SDL reads these attributes when the window and the context are created, so they must be
        // set before both.
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 1);
        if (Detail::isChecked) SDL_GL_SetAttribute(SDL_GL_CONTEXT_FLAGS, SDL_GL_CONTEXT_DEBUG_FLAG);
        // Pictures are copied there complete: no depth, no smoothing, no alpha.
        SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0);
        Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
        if (options.isFullScreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
        window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                  options.width, options.height, flags);
        Check(window);
        context = SDL_GL_CreateContext(window);
        Check(context);
        Check(SDL_GL_MakeCurrent(window, context) == 0);
        SDL_GL_SetSwapInterval(1);
    }
    ~WindowContext() override { Close(); }

    void Show() override { SDL_GL_SwapWindow(window); }
    int Width() const override { return Size().first; }
    int Height() const override { return Size().second; }

private:
    // In pixels, which can be more than the window's own units on a dense display. Asked anew each
    // time, so a resized window needs no bookkeeping.
    std::pair<int, int> Size() const {
        std::pair<int, int> size;
        SDL_GL_GetDrawableSize(window, &size.first, &size.second);
        return size;
    }

    // A constructor that throws never reaches its destructor, so Close must run here. The reason
    // is copied first, because the SDL calls in Close may change it.
    void Check(bool isFine) {
        if (isFine) return;
        std::string reason = SDL_GetError();
        Close();
        throw IoError("No window can be opened: " + reason + ".");
    }

    // Whatever has not been made yet is null and is skipped. The context goes before its window,
    // and the null `window` tells the functions below that there is none.
    void Close() {
        if (context) SDL_GL_DeleteContext(context);
        if (window) SDL_DestroyWindow(window);
        context = nullptr;
        window = nullptr;
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
    }

    SDL_GLContext context = nullptr;
};

}  // namespace

std::unique_ptr<Detail::GlContext> Detail::OpenWindowContext(const DeviceOptions& options) {
    return std::make_unique<WindowContext>(options);
}

bool Window::IsOpen() { return window != nullptr; }

void Window::SetTitle(std::string_view title) {
    if (window) SDL_SetWindowTitle(window, std::string(title).c_str());
}

void Window::SetSize(int width, int height) {
    if (!window) return;
    // Must come before the measuring below, which is meant for an ordinary window.
    SetFullScreen(false);
    // The system counts in units that may be several pixels each.
    int units = 0, pixels = 0;
    SDL_GetWindowSize(window, &units, nullptr);
    SDL_GL_GetDrawableSize(window, &pixels, nullptr);
    // Units per pixel: a window 800 units and 1600 pixels wide gives 0.5, so a wish for 1280 x 720
    // pixels asks for 640 x 360 units. The ratio of the widths serves for the height too.
    double scale = pixels > 0 ? double(units) / pixels : 1;
    SDL_SetWindowSize(window, int(std::lround(width * scale)), int(std::lround(height * scale)));
}

// SDL's desktop full screen contains this bit as well, so both kinds count.
bool Window::IsFullScreen() { return window && (SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN); }

void Window::SetFullScreen(bool isFullScreen) {
    if (window && isFullScreen != IsFullScreen())
        SDL_SetWindowFullscreen(window, isFullScreen ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Window::SetVerticalSync(int displayFrames) {
    if (window) SDL_GL_SetSwapInterval(displayFrames);
}

void Window::SetMaySleep(bool maySleep) {
    if (!window) return;
    if (maySleep)
        SDL_EnableScreenSaver();
    else
        SDL_DisableScreenSaver();
}

Window::Display Window::GetDisplay() {
    Display result;
    if (!window) return result;
    // SDL answers with a negative number when it fails; the first display is taken then.
    int display = std::max(SDL_GetWindowDisplayIndex(window), 0);
    SDL_DisplayMode mode{};
    if (SDL_GetDesktopDisplayMode(display, &mode) == 0) {
        result.width = mode.w;
        result.height = mode.h;
        result.refreshRate = float(mode.refresh_rate);
    }
    if (SDL_GetDisplayDPI(display, &result.dotsPerInch, nullptr, nullptr) != 0) result.dotsPerInch = 0;
    return result;
}

// The window is checked again before each event, because a listener may have closed it. Listeners
// get a pointer to a local that the next event overwrites, so they must copy what they want to
// keep.
void Window::PumpEvents() {
    SDL_Event event;
    while (window && SDL_PollEvent(&event)) Events().Push(&event);
}

Observable<const SDL_Event*> Window::OnEvent() { return Events(); }

}  // namespace Engine
