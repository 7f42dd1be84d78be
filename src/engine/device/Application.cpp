#include "engine/device/Application.h"

#include <csignal>
#include <cstdlib>

#include "engine/base/Log.h"
#include "engine/scene/ComponentCalls.h"
#include "engine/scene/FrameLoop.h"

// Last, as its macros have everyday names.
#include <X11/Xlib.h>

namespace Engine {
namespace {

struct State {
    bool isQuitRequested = false;
    std::int64_t framesLeft = 0;  // 0 until the player quits.
    bool isQuitting = false;
    bool hasQuit = false;
    bool isPaused = false;
    bool isWoken = false;  // By a request to quit, until the pause is over.
    bool hasFocus = true;
    bool hasLostDisplay = false;
    Subject<QuitRequest*> quitRequest;
    Subject<> quit;
    Subject<bool> pause;
    Subject<bool> focus;
    Subject<> resize;
};

State& Present() {
    // Kept until the end: who listens may be static, too.
    static State* state = new State;
    return *state;
}

/// Tells all subscribers, and logs their errors.
template <class T, class... Value>
void Tell(const Subject<T>& stream, const char* what, Value... value) {
    Log::Guard(what, [&] { stream.Push(value...); });
}

volatile std::sig_atomic_t wasSignalled = 0;

void ListenFor(int signal, int flags) {
    struct sigaction action{};
    action.sa_handler = [](int) { wasSignalled = 1; };
    action.sa_flags = flags;
    sigaction(signal, &action, nullptr);
}

bool IsIgnored(int signal) {
    struct sigaction action{};
    sigaction(signal, nullptr, &action);
    return action.sa_handler == SIG_IGN;
}

/// The display has gone, as when the player logs out. Whatever the program was doing then, neither the frame
/// nor the window can end in order.
int SaveWithoutDisplay(Display* display) {
    // What saves may ask the display for something. Xlib would end the program there.
    XSetIOErrorExitHandler(display, [](Display*, void*) {}, nullptr);
    State& state = Present();
    if (std::exchange(state.hasLostDisplay, true)) return 0;
    state.isQuitting = true;
    state.isPaused = false;
    Application::SetPaused(true);
    std::_Exit(1);
}

void AskWhetherToQuit() {
    State& state = Present();
    if (wasSignalled) {
        wasSignalled = 0;
        Application::QuitOnSignals();
        Application::RequestQuit();
    }
    if (state.framesLeft > 0 && --state.framesLeft == 0) state.isQuitRequested = true;
    if (!std::exchange(state.isQuitRequested, false) || state.isQuitting) return;
    QuitRequest request;
    Tell(state.quitRequest, "A request to quit", &request);
    state.isQuitting = !request.isRefused;
}
// After the devices, which may bring the request.
const FrameStep ask(FrameMoment::Input, 100, AskWhetherToQuit);

}  // namespace

void Application::RequestQuit() { Present().isQuitRequested = Present().isWoken = true; }
Observable<QuitRequest*> Application::OnQuitRequest() { return Present().quitRequest; }
void Application::RequestQuitAfter(std::int64_t frames) { Present().framesLeft = frames; }
bool Application::IsQuitting() { return Present().isQuitting; }

void Application::Quit() {
    Present().isQuitting = true;
    if (!std::exchange(Present().hasQuit, true)) Tell(Present().quit, "The end of the program");
}

Observable<> Application::OnQuit() { return Present().quit; }

void Application::QuitOnSignals() {
    for (int signal : {SIGTERM, SIGINT}) ListenFor(signal, int(SA_RESETHAND));
    // Shell and system may both tell of a closed terminal.
    if (!IsIgnored(SIGHUP)) ListenFor(SIGHUP, 0);
    // Programs that are started from here shall not ignore it, too, so it has a handler.
    std::signal(SIGPIPE, [](int) {});
    XSetIOErrorHandler(SaveWithoutDisplay);
}

bool Application::IsPaused() { return Present().isPaused; }

void Application::SetPaused(bool paused) {
    if (std::exchange(Present().isPaused, paused) == paused) return;
    if (!paused) Present().isWoken = false;
    Tell(Present().pause, "A pause", paused);
    ComponentCalls::TellPause(paused);
}

Observable<bool> Application::OnPause() { return Present().pause; }
bool Application::CanRest() { return Present().isPaused && !Present().isWoken && !wasSignalled; }

void Application::SetFocus(bool focus) {
    if (std::exchange(Present().hasFocus, focus) == focus) return;
    Tell(Present().focus, "A change of focus", focus);
    ComponentCalls::TellFocus(focus);
}

Observable<bool> Application::OnFocus() { return Present().focus; }

void Application::TellResize() { Tell(Present().resize, "A new size of the picture"); }
Observable<> Application::OnResize() { return Present().resize; }

void Application::Reset() {
    for (int signal : {SIGTERM, SIGINT, SIGHUP, SIGPIPE}) std::signal(signal, SIG_DFL);
    XSetIOErrorHandler(nullptr);
    Present() = State();
}

}  // namespace Engine
