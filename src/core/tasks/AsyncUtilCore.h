#pragma once

#include "core/Fwd.h"
#include "engine/base/Task.h"
#include "engine/scene/Component.h"

// Work that goes on over several frames. The waits of the engine serve as they are (Yield, WaitWhile,
// WaitUntil, First for a stream); these are the ones in seconds, and the ways to start a task without waiting
// for it.

namespace Zelk {

inline FrameWait WaitFrame(int n, CancellationToken token = {}) { return WaitFrames(n, std::move(token)); }

// In whole milliseconds; the rest is cut off.
TimeWait WaitSecUnscaled(float sec, CancellationToken token = {});
/// Game time, which the time scale slows down and stops.
TimeWait WaitSecScaled(float sec, CancellationToken token = {});

/// The lifetime that a task belongs to: for a component that of its scene object, for all others their own.
template <class Owner>
decltype(auto) TaskOwnerOf(const Owner& owner) {
    if constexpr (std::derived_from<std::remove_cvref_t<decltype(*owner)>, Component>)
        return owner->GetSceneObject();
    else
        return owner;
}

/// Starts a task and forgets it. It ends silently together with its owner (a scene object, also when a
/// component of it is given, or anything else with a GetLifetime); its other errors are logged.
///
///     AsyncForget(this, [this] { return Blink(); });
template <LifetimeOwner Owner>
void AsyncForget(const Owner& owner, Function<Task<>()> function) {
    StartTask(TaskOwnerOf(owner), std::move(function));
}
inline void AsyncForget(CancellationToken token, Function<Task<>()> function) {
    StartTask(std::move(token), std::move(function));
}
inline void AsyncForget(Function<Task<>()> function) { StartTask(CancellationToken(), std::move(function)); }

/// Ends in any case without an error: cancellations are silent, others are logged.
Task<> Async(Function<Task<>()> function);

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
