/*
 * Turns seconds into the engine's millisecond waits, and picks the token that decides when a task
 * ends. The forgetting starter hands its task to the engine with a token for the whole program,
 * while Async wraps a task so that its errors stop there. The Later functions are small coroutines
 * that the delay templates of the header start.
 */
#include "zelk/core/tasks/AsyncUtilCore.h"

#include <algorithm>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/scene/SceneObject.h"

namespace Zelk {
namespace {

// Negative times become 0, and 0.0004 s is 0.4 ms and so 0 as well. The upper bound of 2e9 still
// fits an int, whose largest value is 2147483647.
int ToMilliseconds(float sec) { return int(std::clamp(sec * 1000, 0.f, 2e9f)); }

CancellationToken UntilQuit() {
    static CancellationSource source;
    static Subscription quitting;
    // Callers share one source as long as the subscription lasts. Once it has ended, a new source
    // takes over, so that later tasks do not start with a token that was cancelled already.
    if (quitting.HasEnded()) {
        source = {};
        quitting = Application::OnQuit().Subscribe([] { source.Cancel(); });
    }
    return source.Token();
}

}  // namespace

TimeWait WaitSecUnscaled(float sec, CancellationToken token) {
    return WaitUnscaledMilliseconds(ToMilliseconds(sec), std::move(token));
}
TimeWait WaitSecScaled(float sec, CancellationToken token) {
    return WaitMilliseconds(ToMilliseconds(sec), std::move(token));
}

CancellationToken RequireCancellationToken(Component& component) {
    const Ref<SceneObject>& object = component.GetSceneObject();
    // A component without an object falls back on its own lifetime.
    return (object ? object->GetLifetime() : component.GetLifetime()).Token();
}

void AsyncForget(Function<Task<>()> function) { StartTaskEndingWith(UntilQuit(), std::move(function)); }

Task<> Async(Function<Task<>()> function) {
    // The call stands inside the try as well, so a function that throws before it returns a task
    // is caught too. The function is held by value in this coroutine's frame, which keeps a
    // lambda's captures alive while its task is awaited.
    try {
        co_await function();
    } catch (...) {
        Log::Exception(std::current_exception(), "A task");
    }
}

Task<> Async(CancellationToken token, Function<Task<>()> function) {
    return Async([=] { return StartTaskEndingWith(token, function); });
}

Task<> Later::Call(TimeWait time, Function<void()> action) {
    co_await time;
    action();
}

Task<> Later::Call(FrameWait time, Function<void()> action) {
    co_await time;
    action();
}

Task<> Later::CallInEachFrame(int frames, Function<void()> action) {
    // Calls before it waits, so the first call needs no frame to pass; a count of 0 or less calls
    // nothing. The task itself ends one frame after the last call.
    for (int i = 0; i < frames; i++) {
        action();
        co_await WaitFrame(1);
    }
}

}  // namespace Zelk
