/*
 * Suspends coroutines until a moment of the frame and resumes them there. A wait that is
 * co_awaited puts itself on the list of its phase; TaskLoop::Run later goes through that list,
 * resumes the coroutines whose wait is over or cancelled and puts the others back. Tasks that wait
 * for each other use no list: the one that ends resumes its continuation. Each resumption goes
 * through TaskState::Resume or a task's final wait, and the running coroutine's cancellation is
 * held in TaskState::current, from which new tasks copy theirs.
 */
#include "engine/base/Task.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"

namespace Engine {
namespace {

constexpr int phaseCount = 3;
// The pointers own nothing: each wait lies in the frame of its suspended coroutine, which stays
// valid only until that coroutine goes on.
std::vector<Detail::Wait*> waiting[phaseCount];

/// Cancelled while all tasks are. Kept until the end: who ends a stream may be static.
CancellationSource& EndOfAll() {
    static auto* source = new CancellationSource;
    return *source;
}

}  // namespace

namespace Detail {

CancellationToken TaskState::current;

void TaskState::Resume(std::coroutine_handle<> coroutine, const TaskState& state) {
    // Tasks started during this stretch inherit the coroutine's token; the previous one returns as
    // soon as it suspends or ends.
    StartingUnder under(state.token);
    coroutine.resume();
}

bool TaskState::Wake(std::coroutine_handle<> waiting, const TaskState& waitingState) {
    const CancellationToken& cancellation = waitingState.token;
    // With equal tokens no second wake-up is needed: the cancellation reaches this task too, and
    // its end wakes the waiting one.
    bool isCancelledAlone = cancellation.CanBeCancelled() && cancellation != token;
    // False keeps the waiting coroutine from suspending, so EndWait runs at once and throws if
    // this task is not done.
    if (isCancelledAlone && cancellation.IsCancelled()) return false;
    continuation = waiting;
    if (isCancelledAlone)
        leaving = cancellation.OnCancelled([this, waiting, &waitingState] {
            // Cleared first, because this task runs on and must not resume the same coroutine
            // again at its end.
            continuation = nullptr;
            Resume(waiting, waitingState);
        });
    return true;
}

void TaskState::EndWait(bool isDone) {
    leaving.End();
    // Not done means that the waiting coroutine was woken by its own cancellation, not by the end
    // of this task.
    if (!isDone) throw OperationCancelled();
    // Emptying the error here is what keeps LogForgottenError from logging it when the Task is
    // destroyed.
    if (error) std::rethrow_exception(std::exchange(error, nullptr));
}

void TaskState::LeaveOwner() noexcept {
    // The name has to be saved now, since the error may be logged long after the owner is gone.
    if (error) nameOfFailed = owner.Name();
    // Whatever that destroys finds the task without it.
    TaskOwner left = std::exchange(owner, TaskOwner());
}

void TaskState::LogForgottenError() {
    if (error) Log::Exception(std::exchange(error, nullptr), nameOfFailed, "task");
}

template Task<> RunAndKeep<void>(TaskOwner, Function<Task<>()>);

CancellationToken EndOfAllTasks() { return EndOfAll().Token(); }

void Wait::Enqueue() { waiting[int(phase)].push_back(this); }

bool Wait::IsCancelled() const {
    return EndOfAll().IsCancelled() || state->token.IsCancelled() || ownToken.IsCancelled();
}

void Wait::await_resume() const {
    // An error thrown by IsOver comes before a cancellation, so it is not lost when both apply.
    if (error) std::rethrow_exception(error);
    if (IsCancelled()) throw OperationCancelled();
}

}  // namespace Detail

FrameWait::FrameWait(int count, CancellationToken token)
    : Wait(TaskPhase::Update, std::move(token)), lastFrame(Time::Frame() + count) {}

// WaitFrames(2) called in frame 10 ends in frame 12. A count of 0 or less ends at the next update
// run.
bool FrameWait::IsOver() { return Time::Frame() >= lastFrame; }

ConditionWait::ConditionWait(Function<bool()> condition, bool awaited, CancellationToken token)
    : Wait(TaskPhase::Update, std::move(token)), condition(std::move(condition)), awaited(awaited) {}

TimeWait::TimeWait(int milliseconds, bool scaled, CancellationToken token)
    : Wait(TaskPhase::Update, std::move(token)),
      // A microsecond less, since frame times do not add up exactly.
      end((scaled ? Time::Now() : Time::UnscaledNow()) + milliseconds / 1000.0 - 1e-6),
      scaled(scaled) {}

bool TimeWait::IsOver() { return (scaled ? Time::Now() : Time::UnscaledNow()) >= end; }

Task<> WhenAll(std::vector<Task<>> tasks) {
    std::exception_ptr error;
    // Waiting in order costs no time, as the tasks run side by side. If tasks 1 and 2 both fail,
    // the error of 1 is kept and that of 2 logged, even if 2 failed earlier.
    for (Task<>& task : tasks) {
        try {
            co_await task;
        } catch (...) {
            if (error)
                Log::Exception(std::current_exception(), "A task beside one that had failed");
            else
                error = std::current_exception();
        }
    }
    if (error) std::rethrow_exception(error);
}

namespace {

struct Race {
    std::optional<std::size_t> winner;
    std::exception_ptr error;
    Subject<> decided;
};

Task<> Watch(Task<> task, std::size_t index, std::shared_ptr<Race> race) {
    std::exception_ptr error;
    try {
        co_await task;
    } catch (...) {
        error = std::current_exception();
    }
    // A later finisher leaves the result alone. Its error is thrown on into this forgotten Watch,
    // which logs it.
    if (race->winner) {
        if (error) std::rethrow_exception(error);
        co_return;
    }
    race->winner = index;
    race->error = error;
    // Comes last, because it can resume WhenAny within the call, which then reads winner and
    // error.
    race->decided.Complete();
}

}  // namespace

Task<std::size_t> WhenAny(std::vector<Task<>> tasks) {
    // Being thrown inside a coroutine, this reaches the caller at its co_await, not at the call.
    if (tasks.empty()) throw ArgumentError("WhenAny: there is no task to wait for.");
    auto race = std::make_shared<Race>();
    for (std::size_t index = 0; index < tasks.size(); index++)
        Watch(std::move(tasks[index]), index, race).Forget();
    co_await First(race->decided);
    if (race->error) std::rethrow_exception(race->error);
    co_return *race->winner;
}

void TaskLoop::Run(TaskPhase phase) {
    std::vector<Detail::Wait*>& present = waiting[int(phase)];
    // Kept between frames, so that a steady frame allocates nothing; a nested run takes another.
    static std::vector<Detail::Wait*> spare[phaseCount];
    std::vector<Detail::Wait*> batch = std::move(spare[int(phase)]);
    // Waits that begin while the batch is worked through land in the emptied list, so they are
    // first looked at in the next run of this phase.
    batch.swap(present);
    for (Detail::Wait* wait : batch) {
        bool isOver = wait->IsCancelled();
        if (!isOver) {
            try {
                isOver = wait->IsOver();
            } catch (...) {
                // Handed to await_resume, which throws it inside the coroutine that waits, not
                // into the frame loop.
                wait->error = std::current_exception();
                isOver = true;
            }
        }
        // After Resume the wait may be destroyed along with its coroutine's frame, so it must not
        // be touched again.
        if (isOver)
            Detail::TaskState::Resume(wait->coroutine, *wait->state);
        else
            present.push_back(wait);
    }
    // Clearing keeps the capacity, which the next run takes over through spare.
    batch.clear();
    spare[int(phase)] = std::move(batch);
}

void TaskLoop::CancelAll() {
    // Ends what waits for streams.
    EndOfAll().Cancel();
    // A task may wait again in its clean-up, but not for ever.
    for (int round = 0; round < 100 && CountWaiting() > 0; round++) {
        // Every wait counts as cancelled now, so one run empties a list except for waits begun
        // meanwhile; those are left to a later phase or round.
        for (int phase = 0; phase < phaseCount; phase++) Run(TaskPhase(phase));
    }
    // A new source, or each later wait would count as cancelled from its start.
    EndOfAll() = {};
}

int TaskLoop::CountWaiting() {
    std::size_t count = 0;
    for (const auto& phase : waiting) count += phase.size();
    return int(count);
}

}  // namespace Engine
