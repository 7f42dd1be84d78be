#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <string>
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

/// The object that a task belongs to: kept in memory until the task has ended, and named in its errors.
class TaskOwner {
public:
    TaskOwner() = default;
    template <class Owner>
        requires(!std::same_as<Owner, TaskOwner>)
    explicit TaskOwner(Owner& owner) : named(NamedOf(owner)) {
        if constexpr (std::derived_from<Owner, Object>)
            pinned = Pin<Object>(const_cast<std::remove_const_t<Owner>*>(&owner));
        else if constexpr (requires { owner.shared_from_this(); })
            shared = owner.shared_from_this();
    }
    std::string Name() const { return named ? named->NameInLog() : ""; }

private:
    Pin<Object> pinned;
    std::shared_ptr<const void> shared;
    const Named* named = nullptr;
};

/// What every running coroutine carries beside its result.
class TaskState {
public:
    CancellationToken token = current;
    std::coroutine_handle<> continuation;
    std::exception_ptr error;
    bool isForgotten = false;

    TaskState() = default;
    /// Takes the coroutine's parameters; the first is the object when it is a member function.
    template <class Self, class... Others>
    explicit TaskState(Self& self, Others&...) {
        if constexpr (std::same_as<Self, TaskOwner>)
            owner = std::move(self);
        else
            owner = TaskOwner(self);
    }

    /// The cancellation that a task takes over when it is started now.
    static CancellationToken current;

    /// Runs a coroutine that waited, under its own cancellation.
    static void Resume(std::coroutine_handle<> coroutine, const TaskState& state);
    /// Has this task, or the cancellation of the waiting one, wake the latter. False when that is cancelled
    /// already.
    bool Wake(std::coroutine_handle<> waiting, const TaskState& waitingState);
    /// Throws what ended the task, and counts the error as handled, so that it is not logged.
    void EndWait(bool isDone);
    /// Lets the owner go when the coroutine has ended: it may itself keep the task.
    void LeaveOwner() noexcept;
    void LogForgottenError();

private:
    TaskOwner owner;
    std::string nameOfFailed;
    Subscription leaving;  // While a task waits that is not cancelled together with this one.
};

/// Cancelled while TaskLoop::CancelAll runs.
CancellationToken EndOfAllTasks();

/// In its scope new tasks take over this cancellation; by default none.
class StartingUnder {
public:
    explicit StartingUnder(CancellationToken token = {})
        : before(std::exchange(TaskState::current, std::move(token))) {}
    StartingUnder(const StartingUnder&) = delete;
    ~StartingUnder() { TaskState::current = std::move(before); }

private:
    CancellationToken before;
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
    FinalWait<T> final_suspend() noexcept {
        LeaveOwner();
        return {};
    }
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
/// Another task waits for it, and gets its result or its error:
///
///     co_await Turn();
///
/// All other code starts it for an object, mostly its own. It is cancelled when that object ends:
///
///     StartTaskEndingWith(this, [this] { return Turn(); });
///     button->OnClick().Subscribe(this, [this] { return Turn(); });  // The same at each click.
///
/// A cancelled task ends at its wait, which throws OperationCancelled, and so do all tasks that it has
/// called, whether it waits for them or not. A function that begins what is to outlast its caller, such as a
/// fade of the music, therefore uses StartTaskEndingWith, too. Handlers of streams and callbacks of
/// components stand apart: what they begin is not cancelled with a task that happened to cause them.
///
/// Parameters are taken by value. A member function keeps its object in memory, which is an engine object or
/// derives from std::enable_shared_from_this.
template <class T>
class [[nodiscard("Wait for a task with co_await, or start it with StartTaskEndingWith.")]] Task {
public:
    using Result = T;

    Task(Task&& other) noexcept : handle(std::exchange(other.handle, nullptr)) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(handle, other.handle);
        return *this;
    }
    ~Task() { Forget(); }

    bool IsDone() const { return !handle || handle.done(); }
    /// Lets it run on, as dropping it does. Its errors are logged.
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
    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> waiting) {
        return handle.promise().Wake(waiting, waiting.promise());
    }
    T await_resume() {
        handle.promise().EndWait(handle.done());
        return handle.promise().TakeResult();
    }

private:
    friend class Detail::TaskPromiseBase<T>;
    using Handle = std::coroutine_handle<Detail::TaskPromise<T>>;
    explicit Task(Handle handle) : handle(handle) {}
    Handle handle;
};

/// A task that was started for an object, so nobody has to wait for it.
template <class T = void>
class StartedTask final : public Task<T> {
public:
    explicit StartedTask(Task<T> task) : Task<T>(std::move(task)) {}
};

namespace Detail {

template <class T>
Task<T> RunAndKeep(TaskOwner, Function<Task<T>()> function) {
    Function<Task<T>()> untilEnd = std::move(function);
    co_return co_await untilEnd();
}
extern template Task<> RunAndKeep<void>(TaskOwner, Function<Task<>()>);

template <class Callable>
auto Start(CancellationToken token, TaskOwner owner, Callable function) {
    using T = typename std::invoke_result_t<Callable&>::Result;
    StartingUnder under(std::move(token));
    return StartedTask<T>(RunAndKeep<T>(std::move(owner), std::move(function)));
}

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

/// Starts the task that the function gives. It is cancelled when exactly this owner ends: a component (even
/// if its scene object goes on), another engine object, a state, or any other object with a GetLifetime.
///
/// The caller may leave it alone: its errors are logged with the owner's name, and a cancellation is silent.
/// Or it waits for it: then a cancellation of the caller ends only the waiting, and the task goes on; when
/// the owner ends, the caller gets OperationCancelled.
///
/// Owner and function are kept until the task has ended, so the function may have captures.
template <LifetimeOwner Owner, class Callable>
auto StartTaskEndingWith(const Owner& owner, Callable function) {
    return Detail::Start(owner->GetLifetime().Token(), Detail::TaskOwner(*owner), std::move(function));
}
/// The same for a task that is cancelled by a token:
///     picture = co_await StartTaskEndingWith(closing, [this] { return LoadPicture(); });
/// A default token cancels nothing.
template <class Callable>
auto StartTaskEndingWith(CancellationToken token, Callable function) {
    return Detail::Start(std::move(token), Detail::TaskOwner(), std::move(function));
}
/// The same with an owner that is kept and named, but does not cancel it.
template <LifetimeOwner Owner, class Callable>
auto StartTaskEndingWith(CancellationToken token, const Owner& owner, Callable function) {
    return Detail::Start(std::move(token), Detail::TaskOwner(*owner), std::move(function));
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

// All of these go on in a later update phase, and look at cancellations only then: the task's, and that of
// the token if there is one.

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

/// The first value of a stream; goes on inside its push. A stream that ends without one gives T's default:
/// the end of a button counts as its click. A cancellation ends the wait at once, and so does the end of the
/// program, when the stream may be kept by nothing but this wait.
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
        subscription =
            stream.Subscribe([this](const auto&... value) { this->Finish(value...); }, [this] { Finish(); });
        if (isOver) subscription.End();
        auto finishWith = [this](const CancellationToken& cancellation) {
            if (isOver || !cancellation.CanBeCancelled()) return Subscription();
            return cancellation.OnCancelled([this] { Finish(); });
        };
        cancelling[0] = finishWith(state->token);
        cancelling[1] = finishWith(token);
        cancelling[2] = finishWith(Detail::EndOfAllTasks());
        // From here on the end resumes the coroutine; up to here it must not.
        if (!isOver) coroutine = handle;
        return !isOver;
    }
    T await_resume() {
        state->token.ThrowIfCancelled();
        token.ThrowIfCancelled();
        Detail::EndOfAllTasks().ThrowIfCancelled();
        if constexpr (!std::is_void_v<T>) return std::move(result);
    }

private:
    template <class... Value>
    void Finish(const Value&... value) {
        if (std::exchange(isOver, true)) return;
        if constexpr (sizeof...(value) > 0) result = (value, ...);
        subscription.End();
        for (Subscription& each : cancelling) each.End();
        if (coroutine) Detail::TaskState::Resume(coroutine, *state);
    }

    Observable<T> stream;
    CancellationToken token;
    Subscription subscription;
    Subscription cancelling[3];  // Of the task, by the token, and of all tasks.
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
