#pragma once

#include "engine/base/Stream.h"
#include "engine/device/Fwd.h"

namespace Engine {

/// Asks whether the program may end. A subscriber that needs more time, to save or to ask the player,
/// refuses.
struct QuitRequest {
    void Refuse() { isRefused = true; }
    bool isRefused = false;
};

/// What happens to the program as a whole. The program's main loop:
///
///     Application::QuitOnSignals();
///     while (!Application::IsQuitting()) {
///         FrameLoop::Step();
///         SystemEvents::Rest();
///     }
///     Application::Quit();
///
/// Main thread only. Streams and components hear of a change at the moment when it is told here.
class Application {
public:
    /// Closing the window and the signals to end lead here. The subscribers of OnQuitRequest are asked at the
    /// beginning of the next frame.
    static void RequestQuit();
    static Observable<QuitRequest*> OnQuitRequest();
    /// The same by itself: the frame that is the last of so many, if nobody refuses.
    static void RequestQuitAfter(std::int64_t frames);
    /// No subscriber has refused: this frame is the last one.
    static bool IsQuitting();

    /// Tells streams and components, once, after the last frame. Also without a request.
    static void Quit();
    static Observable<> OnQuit();

    /// Makes SIGTERM and SIGINT requests. One that comes while the last one has not been looked at ends the
    /// program at once. SIGHUP, from a terminal that is closed, is a request however often it comes, unless
    /// the program was started with nohup. A log that nobody reads any more (SIGPIPE) ends nothing. Without
    /// its display, as when the player logs out, the program tells of a pause, so that all is saved, and ends
    /// there.
    static void QuitOnSignals();

    /// In the background, where the player sees nothing of it.
    static bool IsPaused();
    static void SetPaused(bool paused);
    static Observable<bool> OnPause();
    /// Paused, and needs no frames: nobody has asked it to quit, which may take some.
    static bool CanRest();

    /// Whether keys reach this program.
    static void SetFocus(bool focus);
    static Observable<bool> OnFocus();

    /// The picture has another size, or is on another display. Device tells about both.
    static Observable<> OnResize();
    static void TellResize();

    /// For tests: as if the program had just begun. Ends all streams.
    static void Reset();
};

}  // namespace Engine
