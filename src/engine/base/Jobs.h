#pragma once

#include "engine/base/Task.h"

namespace Engine {

namespace Detail {
void RunBatches(int count, int batch, void (*run)(const void* body, int first, int end), const void* body);
Task<> RunOnWorker(Function<void()> function);
}  // namespace Detail

/// Calls `body(index)` for 0 to count - 1 on all processors, `batch` neighbouring ones at a time, and returns
/// when all are done. Throws what one of them throws; some of the others may then be left out.
template <class Body>
void ParallelFor(int count, int batch, const Body& body) {
    auto run = [](const void* shared, int first, int end) {
        for (int index = first; index < end; index++) (*static_cast<const Body*>(shared))(index);
    };
    Detail::RunBatches(count, batch, run, &body);
}

/// Runs a function on a worker thread:
///
///     std::string text = co_await RunInBackground([path] { return Files::Read(path); });
///
/// The task that awaits it goes on in an update phase, on the main thread, with the result or the error. The
/// function is run even when the waiting task has been cancelled. Its captures are destroyed on the worker.
template <class Callable>
auto RunInBackground(Callable function) -> Task<std::invoke_result_t<Callable&>> {
    using Result = std::invoke_result_t<Callable&>;
    if constexpr (std::is_void_v<Result>) {
        co_await Detail::RunOnWorker(std::move(function));
    } else {
        auto result = std::make_shared<std::optional<Result>>();
        co_await Detail::RunOnWorker(
            [result, function = std::move(function)]() mutable { result->emplace(function()); });
        co_return std::move(**result);
    }
}

/// Runs a function on the thread that reads what the game waits for, after those that were given before. It
/// must not throw.
void RunOnLoadingThread(Function<void()> function);

/// Returns when all background functions have run. Main thread only.
void FinishJobs();

}  // namespace Engine
