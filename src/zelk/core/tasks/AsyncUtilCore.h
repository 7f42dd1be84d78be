#pragma once

#include "engine/base/Task.h"
#include "engine/scene/Component.h"
#include "zelk/core/Fwd.h"

// Work that goes on over several frames. The waits of the engine serve as they are (Yield, WaitWhile,
// WaitUntil, First for a stream); these are the ones in seconds, and the ways to start a task without waiting
// for it.

namespace Zelk {

inline FrameWait WaitFrame(int n, CancellationToken token = {}) { return WaitFrames(n, std::move(token)); }

// In whole milliseconds; the rest is cut off.
TimeWait WaitSecUnscaled(float sec, CancellationToken token = {});
/// Game time, which the time scale slows down and stops.
TimeWait WaitSecScaled(float sec, CancellationToken token = {});

/// Cancelled with the component's scene object, even when the component has been removed before.
CancellationToken RequireCancellationToken(Component& component);

/// Starts a task for an object: the way to begin something that goes on for a while, from a component, a
/// handler or any other code that is no task itself. (A task waits for another one with `co_await`.)
///
///     AsyncForget(this, [this] { return Blink(); });
///
/// It is cancelled together with its owner: for a component with the scene object, even when the component
/// has been removed before; for a state, a scene object or anything else with a GetLifetime, with that.
/// Errors are logged with the owner's name; a cancellation is silent. The engine's StartTaskEndingWith is for
/// what ends with the component itself, as a wait for its tweens must, and for what another task waits for.
template <LifetimeOwner Owner>
void AsyncForget(const Owner& owner, Function<Task<>()> function) {
    if constexpr (std::derived_from<std::remove_cvref_t<decltype(*owner)>, Component>)
        StartTaskEndingWith(RequireCancellationToken(*owner), owner, std::move(function));
    else
        StartTaskEndingWith(owner, std::move(function));
}
inline void AsyncForget(CancellationToken token, Function<Task<>()> function) {
    StartTaskEndingWith(std::move(token), std::move(function));
}
/// A task that only the end of the program cancels.
void AsyncForget(Function<Task<>()> function);

/// Ends in any case without an error: cancellations are silent, others are logged.
Task<> Async(Function<Task<>()> function);
/// The same for a task that the token cancels.
Task<> Async(CancellationToken token, Function<Task<>()> function);

namespace Later {
Task<> Call(TimeWait time, Function<void()> action);
Task<> Call(FrameWait time, Function<void()> action);
Task<> CallInEachFrame(int frames, Function<void()> action);
}  // namespace Later

// These call a function later, unless the owner has ended by then.

template <LifetimeOwner Owner>
void DelaySeconds(const Owner& owner, float sec, Function<void()> action) {
    AsyncForget(owner, [=] { return Later::Call(WaitSecUnscaled(sec), action); });
}
template <LifetimeOwner Owner>
void DelayScaledSeconds(const Owner& owner, float sec, Function<void()> action) {
    AsyncForget(owner, [=] { return Later::Call(WaitSecScaled(sec), action); });
}
template <LifetimeOwner Owner>
void DelayFrames(const Owner& owner, int frames, Function<void()> action) {
    AsyncForget(owner, [=] { return Later::Call(WaitFrame(frames), action); });
}
/// Calls it at once and in each of the following frames, `frames` times in all.
template <LifetimeOwner Owner>
void UpdateNFrames(const Owner& owner, int frames, Function<void()> action) {
    AsyncForget(owner, [=] { return Later::CallInEachFrame(frames, action); });
}

}  // namespace Zelk
