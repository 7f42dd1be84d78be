#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/base/Object.h"
#include "engine/base/Stream.h"

namespace Engine {

template <class T = void>
class Task;
class TaskLoop;

/// The moments of a frame at which waiting tasks go on.
enum class TaskPhase { Update, AfterLateUpdate, EndOfFrame };

namespace Detail {

/// What every running coroutine carries beside its result.
class TaskState {
public:
    CancellationToken token = current;
    std::coroutine_handle<> continuation;
    std::exception_ptr error;
    bool isForgotten = false;
    // The object whose member function this is.
    Pin<Object> pinnedSelf;
    std::shared_ptr<const void> sharedSelf;

    TaskState() = default;
    /// Takes the coroutine's parameters; the first is the object when it is a member function.
    template <class Self, class... Others>
    explicit TaskState(Self& self, Others&...) {
        if constexpr (std::derived_from<Self, Object>)
            pinnedSelf = Pin<Object>(const_cast<std::remove_const_t<Self>*>(&self));
        else if constexpr (requires { self.shared_from_this(); })
            sharedSelf = self.shared_from_this();
    }

    /// The cancellation that code started now takes over.
    static CancellationToken current;

    /// Runs a coroutine that waited, under its own cancellation.
    static void Resume(std::coroutine_handle<> coroutine, const TaskState& state);
    /// Throws what ended the task, and counts the error as handled, so that it is not logged.
    void RethrowError();
    void LogForgottenError();
};

/// One wait for a moment of the frame, inside the frame of the coroutine that waits.
class Wait {
public:
    bool await_ready() const { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> handle) {
        coroutine = handle;
        state = &handle.promise();
        Enqueue();
    }
    void await_resume() const;

protected:
    explicit Wait(TaskPhase phase, CancellationToken token) : phase(phase), ownToken(std::move(token)) {}
    Wait(const Wait&) = default;
    virtual ~Wait() = default;
    /// Asked once in each run of the phase.
    virtual bool IsOver() { return true; }

private:
    friend class Engine::TaskLoop;
    void Enqueue();
    bool IsCancelled() const;

    TaskPhase phase;
    CancellationToken ownToken;
    std::coroutine_handle<> coroutine;
    const TaskState* state = nullptr;
    std::exception_ptr error;
};

template <class T>
class TaskPromise;

template <class T>
struct FinalWait {
    bool await_ready() const noexcept { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<TaskPromise<T>> handle) const noexcept {
        TaskPromise<T>& promise = handle.promise();
        if (promise.continuation) return promise.continuation;
        if (promise.isForgotten) {
            promise.LogForgottenError();
            handle.destroy();
        }
        return std::noop_coroutine();
    }
    void await_resume() const noexcept {}
};

template <class T, class Awaiter>
struct WaitAsItself {
    Awaiter awaiter;
    TaskState& state;
    bool await_ready() { return awaiter.await_ready(); }
    auto await_suspend(std::coroutine_handle<TaskPromise<T>> handle) { return awaiter.await_suspend(handle); }
    decltype(auto) await_resume() {
        TaskState::current = state.token;
        return awaiter.await_resume();
    }
};

template <class T>
class TaskPromiseBase : public TaskState {
public:
    using TaskState::TaskState;
    std::suspend_never initial_suspend() const noexcept { return {}; }
    FinalWait<T> final_suspend() const noexcept { return {}; }
    void unhandled_exception() noexcept { error = std::current_exception(); }
    Task<T> get_return_object();

    /// A coroutine goes on under its own cancellation, whatever code resumes it.
    template <class Awaitable>
    auto await_transform(Awaitable&& awaitable) {
        if constexpr (requires { awaitable.operator co_await(); })
            return WaitAsItself<T, decltype(awaitable.operator co_await())>{awaitable.operator co_await(),
                                                                            *this};
        else
            return WaitAsItself<T, Awaitable&&>{std::forward<Awaitable>(awaitable), *this};
    }
};

template <class T>
class TaskPromise : public TaskPromiseBase<T> {
public:
    using TaskPromiseBase<T>::TaskPromiseBase;
    std::optional<T> result;
    template <class U>
    void return_value(U&& value) {
        result.emplace(std::forward<U>(value));
    }
    T TakeResult() { return std::move(*result); }
};
template <>
class TaskPromise<void> : public TaskPromiseBase<void> {
public:
    using TaskPromiseBase<void>::TaskPromiseBase;
    void return_void() const noexcept {}
    void TakeResult() const {}
};

}  // namespace Detail

/// Something that goes on over several frames: a coroutine that runs inside the call up to its first real
/// wait and goes on from the frame loop.
///
///     Task<> Turntable::Turn() {
///         StartMotor();
///         co_await WaitUntil([this] { return angle >= target; });
///         StopMotor();
///     }
///
/// `co_await` gives the result, or throws what the task threw. A task takes over the cancellation of the code
/// that starts it; a cancelled wait throws OperationCancelled. A dropped Task runs on, and its errors are
/// logged. Parameters are taken by value; a member function keeps its object in memory, which is an engine
/// object or derives from std::enable_shared_from_this.
template <class T>
class [[nodiscard]] Task {
public:
    Task(Task&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Task() { Forget(); }

    bool IsDone() const { return !handle || handle.done(); }
    /// Lets it run on by itself.
    void Forget() {
        if (!handle) return;
        if (handle.done()) {
            handle.promise().LogForgottenError();
            handle.destroy();
        } else {
            handle.promise().isForgotten = true;
        }
        handle = nullptr;
    }

    bool await_ready() const { return handle.done(); }
    void await_suspend(std::coroutine_handle<> waiting) { handle.promise().continuation = waiting; }
    T await_resume() {
        handle.promise().RethrowError();
        return handle.promise().TakeResult();
    }

private:
    friend class Detail::TaskPromiseBase<T>;
    using Handle = std::coroutine_handle<Detail::TaskPromise<T>>;
    explicit Task(Handle handle) : handle(handle) {}
    Handle handle;
};

namespace Detail {

void StartTask(CancellationToken token, Function<Task<>()> function, Pin<Object> pinnedOwner,
               std::shared_ptr<const void> sharedOwner);

template <class Parameter>
consteval bool IsKeptByTask() {
    using Self = std::remove_cvref_t<Parameter>;
    constexpr bool isClosure =
        std::string_view(__PRETTY_FUNCTION__).find("(lambda at") != std::string_view::npos;
    return isClosure || std::derived_from<Self, Object> || requires(Self& self) { self.shared_from_this(); };
}
template <class... Parameters>
consteval bool AreSafeParameters() {
    bool isFirst = true;
    auto isSafe = [&]<class Parameter>(std::type_identity<Parameter>) {
        bool mayBeSelf = std::exchange(isFirst, false);
        if (std::is_same_v<std::remove_cv_t<Parameter>, std::string_view>) return false;
        return !std::is_reference_v<Parameter> || (mayBeSelf && IsKeptByTask<Parameter>());
    };
    return (isSafe(std::type_identity<Parameters>()) && ...);
}

}  // namespace Detail

template <class T>
Task<T> Detail::TaskPromiseBase<T>::get_return_object() {
    return Task<T>(std::coroutine_handle<TaskPromise<T>>::from_promise(static_cast<TaskPromise<T>&>(*this)));
}

/// Starts a task and forgets it. It ends silently with its owner: an engine object, a state, or what else has
/// a GetLifetime. Other errors are logged. Owner and function are kept until the task has ended, so the
/// function may be a lambda with captures, as long as it is no coroutine itself.
template <class Owner>
    requires requires(Owner owner) { owner->GetLifetime(); }
void StartTask(const Owner& owner, Function<Task<>()> function) {
    if constexpr (std::derived_from<std::remove_cvref_t<decltype(*owner)>, Object>)
        Detail::StartTask(owner->GetLifetime().Token(), std::move(function), Pin<Object>(&*owner), nullptr);
    else
        Detail::StartTask(owner->GetLifetime().Token(), std::move(function), {}, owner->shared_from_this());
}
inline void StartTask(CancellationToken token, Function<Task<>()> function) {
    Detail::StartTask(std::move(token), std::move(function), {}, nullptr);
}

class YieldWait final : public Detail::Wait {
public:
    explicit YieldWait(TaskPhase phase, CancellationToken token) : Wait(phase, std::move(token)) {}
};

class FrameWait final : public Detail::Wait {
public:
    FrameWait(int count, CancellationToken token);

private:
    bool IsOver() override;
    std::int64_t lastFrame;
};

class ConditionWait final : public Detail::Wait {
public:
    ConditionWait(Function<bool()> condition, bool awaited, CancellationToken token);

private:
    bool IsOver() override { return condition() == awaited; }
    Function<bool()> condition;
    bool awaited;
};

class TimeWait final : public Detail::Wait {
public:
    TimeWait(int milliseconds, bool scaled, CancellationToken token);

private:
    bool IsOver() override;
    double end;
    bool scaled;
};

// All of these go on in a later update phase, and look at the cancellation only then. Without a token of
// their own they follow the task's.

/// Until the next update phase, which may be that of this frame.
inline YieldWait Yield(CancellationToken token = {}) {
    return YieldWait(TaskPhase::Update, std::move(token));
}
/// Until the update phase of the frame `count` frames from now.
inline FrameWait WaitFrames(int count, CancellationToken token = {}) { return {count, std::move(token)}; }
/// The condition is first tested in the next update phase, then once in each.
inline ConditionWait WaitUntil(Function<bool()> condition, CancellationToken token = {}) {
    return {std::move(condition), true, std::move(token)};
}
inline ConditionWait WaitWhile(Function<bool()> condition, CancellationToken token = {}) {
    return {std::move(condition), false, std::move(token)};
}
/// Game time, which the time scale slows down and stops.
inline TimeWait WaitMilliseconds(int milliseconds, CancellationToken token = {}) {
    return {milliseconds, true, std::move(token)};
}
inline TimeWait WaitUnscaledMilliseconds(int milliseconds, CancellationToken token = {}) {
    return {milliseconds, false, std::move(token)};
}
/// After all late updates and the cameras that follow them.
inline YieldWait WaitAfterLateUpdate(CancellationToken token = {}) {
    return YieldWait(TaskPhase::AfterLateUpdate, std::move(token));
}
/// After drawing, before the picture is shown.
inline YieldWait WaitEndOfFrame(CancellationToken token = {}) {
    return YieldWait(TaskPhase::EndOfFrame, std::move(token));
}

/// The first value of a stream; goes on inside its push. A stream that ends without one gives T's default.
/// A cancellation ends the wait at once.
template <class T>
class [[nodiscard]] First {
public:
    explicit First(Observable<T> stream, CancellationToken token = {})
        : stream(std::move(stream)), token(std::move(token)) {}
    First(const First&) = delete;

    bool await_ready() const { return false; }
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> handle) {
        state = &handle.promise();
        if (!token.CanBeCancelled()) token = state->token;
        subscription =
            stream.Subscribe([this](const auto&... value) { this->Finish(value...); }, [this] { Finish(); });
        if (isOver) subscription.End();
        if (!isOver) cancelling = token.OnCancelled([this] { Finish(); });
        // From here on the end resumes the coroutine; up to here it must not.
        if (!isOver) coroutine = handle;
        return !isOver;
    }
    T await_resume() {
        token.ThrowIfCancelled();
        if constexpr (!std::is_void_v<T>) return std::move(result);
    }

private:
    template <class... Value>
    void Finish(const Value&... value) {
        if (std::exchange(isOver, true)) return;
        if constexpr (sizeof...(value) > 0) result = (value, ...);
        subscription.End();
        cancelling.End();
        if (coroutine) Detail::TaskState::Resume(coroutine, *state);
    }

    Observable<T> stream;
    CancellationToken token;
    Subscription subscription;
    Subscription cancelling;
    bool isOver = false;
    std::coroutine_handle<> coroutine;
    const Detail::TaskState* state = nullptr;
    Detail::Stored<T> result{};
};
template <template <class> class Stream, class T>
First(const Stream<T>&, CancellationToken = {}) -> First<T>;

/// All tasks run already; this ends with the last of them and throws the first error, by their order. Others
/// are logged.
Task<> WhenAll(std::vector<Task<>> tasks);
/// The index of the task that ends first; throws if that one failed. The others run on.
Task<std::size_t> WhenAny(std::vector<Task<>> tasks);

/// What the frame loop does with tasks.
class TaskLoop {
public:
    static void Run(TaskPhase phase);
    /// For the end of the program: cancels waiting tasks until none is left.
    static void CancelAll();
    static int CountWaiting();
};

}  // namespace Engine

/// Checks the parameters of coroutines: a reference would outlive what it refers to.
template <class T, class... Parameters>
struct std::coroutine_traits<Engine::Task<T>, Parameters...> {
    static_assert(
        Engine::Detail::AreSafeParameters<Parameters...>(),
        "A task takes its parameters by value, and texts as std::string. Member functions need an engine "
        "object or a class that derives from std::enable_shared_from_this.");
    using promise_type = Engine::Detail::TaskPromise<T>;
};
