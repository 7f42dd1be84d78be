#include "engine/base/Jobs.h"

#include <tbb/parallel_for.h>

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

/// What runs in the background mostly waits for disks and networks, so it has threads of its own and leaves
/// the processors to the parallel loops.
class Workers {
public:
    explicit Workers(std::size_t most) : most(most) {}
    ~Workers() { Finish(); }

    void Run(Function<void()> function) {
        {
            std::lock_guard guard(lock);
            waiting.push_back(std::move(function));
            if (idle < waiting.size() && threads.size() < most) threads.emplace_back([this] { Work(); });
        }
        wake.notify_one();
    }

    /// Threads are made anew when more is to be done later.
    void Finish() {
        {
            std::lock_guard guard(lock);
            isFinishing = true;
        }
        wake.notify_all();
        for (std::thread& thread : threads) thread.join();
        threads.clear();
        isFinishing = false;
    }

private:
    void Work() {
        std::unique_lock guard(lock);
        for (;;) {
            idle++;
            wake.wait(guard, [this] { return isFinishing || !waiting.empty(); });
            idle--;
            if (waiting.empty()) return;
            Function<void()> function = std::move(waiting.front());
            waiting.pop_front();
            guard.unlock();
            function();
            function = {};
            guard.lock();
        }
    }

    const std::size_t most;
    std::mutex lock;
    std::condition_variable wake;
    std::deque<Function<void()>> waiting;
    std::vector<std::thread> threads;
    std::size_t idle = 0;
    bool isFinishing = false;
};

Workers workers(4);
/// Never waits for networks, as the others may.
Workers loader(1);

}  // namespace

void Detail::RunBatches(int count, int batch, void (*run)(const void* body, int first, int end),
                        const void* body) {
    if (batch < 1) throw ArgumentOutOfRangeError("ParallelFor: a batch has at least one.");
    if (count <= 0) return;
    int batches = (count - 1) / batch + 1;
    tbb::parallel_for(
        0, batches,
        [&](int number) {
            int first = number * batch;
            run(body, first, first + std::min(batch, count - first));
        },
        tbb::simple_partitioner());
}

Task<> Detail::RunOnWorker(Function<void()> function) {
    struct Job {
        std::atomic<bool> isDone = false;
        std::exception_ptr error;
    };
    auto job = std::make_shared<Job>();
    workers.Run([job, function = std::move(function)]() mutable {
        try {
            function();
        } catch (...) {
            job->error = std::current_exception();
        }
        // Destroys the captures here, and never on the main thread.
        function = {};
        job->isDone = true;
    });
    co_await WaitUntil([job] { return job->isDone.load(); });
    if (job->error) std::rethrow_exception(job->error);
}

void RunOnLoadingThread(Function<void()> function) { loader.Run(std::move(function)); }

void FinishJobs() {
    loader.Finish();
    workers.Finish();
}

}  // namespace Engine
