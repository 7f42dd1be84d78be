/*
 * Exercises work that is spread over threads: index loops cut into batches, and single functions
 * that run in the background while a task waits for them. A Loader object owns those tasks. A
 * waiting task goes on only inside TaskLoop::Run, so the tests pump updates until the effect
 * shows. Once FinishJobs has returned, the effects of all jobs started before can be read.
 */
#include "engine/base/Jobs.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/base/Errors.h"

namespace Engine {
namespace {

TEST(Jobs, AParallelLoopReachesEachIndexOnce) {
    // Plain ints need no lock here because each call writes only its own element. An index that is
    // missed or reached twice leaves a value other than 1.
    std::vector<int> visits(10'000);
    ParallelFor(int(visits.size()), 64, [&](int index) { visits[std::size_t(index)]++; });
    EXPECT_EQ(visits, std::vector<int>(10'000, 1));
    ParallelFor(0, 1, [](int) { ADD_FAILURE(); });

    auto fail = [](int index) {
        if (index == 77) throw ArgumentError("77");
    };
    EXPECT_THROW(ParallelFor(100, 1, fail), ArgumentError);
    // The batch size 0 is refused with an error type of its own, which the body never throws.
    EXPECT_THROW(ParallelFor(100, 0, fail), ArgumentOutOfRangeError);
}

TEST(Jobs, ParallelLoopsHandOutWholeBatches) {
    std::vector<int> ends(10);  // By where each batch begins.
    // RunBatches passes its body as an untyped pointer. What it points to is itself a pointer,
    // hence the two dereferences in run.
    std::vector<int>* shared = &ends;
    auto run = [](const void* body, int first, int end) {
        (**static_cast<std::vector<int>* const*>(body))[std::size_t(first)] = end;
    };
    Detail::RunBatches(10, 4, run, &shared);
    // Ten indices in batches of 4 begin at 0, 4 and 8. They end at 4, 8 and 10, the last batch
    // being cut short.
    EXPECT_EQ(ends, (std::vector{4, 0, 0, 0, 8, 0, 0, 0, 10, 0}));
}

struct Loader : Object {
    std::string log;
    std::thread::id worker;

    Task<> Load() {
        std::unique_ptr<std::string> text = co_await RunInBackground([this] {
            worker = std::this_thread::get_id();
            return std::make_unique<std::string>("text");
        });
        log += *text;
        EXPECT_NE(worker, std::this_thread::get_id());
        try {
            co_await RunInBackground([] { throw IoError("no disk"); });
        } catch (const IoError& error) {
            log += error.what();
        }
    }
    // The job copies the shared pointer, so the counter outlives both this task and the loader.
    Task<> Wait(std::shared_ptr<std::atomic<int>> runs) {
        co_await RunInBackground([runs] { ++*runs; });
        log += "never";
    }
};

void UpdateUntil(const std::function<bool()>& isOver) {
    // The limit turns a job that never arrives into a failed expectation after some five seconds,
    // not a test that hangs.
    for (int i = 0; i < 5000 && !isOver(); i++) {
        TaskLoop::Run(TaskPhase::Update);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

TEST(Jobs, ABackgroundFunctionHandsOverResultAndError) {
    Ref<Loader> loader = New<Loader>();
    StartTaskEndingWith(loader, [&] { return loader->Load(); });
    // This gives the job time to finish, so the log that is still empty shows that a finished job
    // alone resumes nobody.
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
    EXPECT_EQ(loader->log, "") << "it goes on in an update only";
    // "text" has four characters, so a longer log means that the error has arrived too.
    UpdateUntil([&] { return loader->log.size() > 4; });
    EXPECT_EQ(loader->log, "textno disk");
}

TEST(Jobs, RunsEvenWhenNobodyWaitsAnyMore) {
    Ref<Loader> loader = New<Loader>();
    // Without the pin, the log could not be read after DestroyNow.
    Pin<Loader> pin(loader.Get());
    auto runs = std::make_shared<std::atomic<int>>();
    for (int i = 0; i < 100; i++) StartTaskEndingWith(loader, [&] { return loader->Wait(runs); });
    DestroyNow(loader);
    TaskLoop::Run(TaskPhase::Update);
    EXPECT_EQ(TaskLoop::CountWaiting(), 0);
    FinishJobs();
    EXPECT_EQ(*runs, 100);
    EXPECT_EQ(runs.use_count(), 1) << "captures go with their job";
    EXPECT_EQ(pin->log, "");
}

}  // namespace
}  // namespace Engine
