/*
 * Follows tasks from their start to their end by result, error or cancellation. A Train writes a
 * letter to its log at each step, so the order of events can be read from one string. Tasks run at
 * once up to their first wait, then go on in TaskLoop::Run or inside the push of the stream they
 * wait for. What ends them is the owner or token they were started with, the task that started
 * them or TaskLoop::CancelAll. Errors that no task receives are caught by a Log::Listener.
 */
#include "engine/base/Task.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Type.h"

namespace Engine {
namespace {

void Update(int times = 1) {
    for (int i = 0; i < times; i++) TaskLoop::Run(TaskPhase::Update);
}

struct Train : Object {
    static const Type<Train> type;
    std::string log;
    Subject<int> arrivals;
    Subject<> never;
    CancellationSource source;

    Task<> Run() {
        log += "a";
        co_await Yield();
        log += "b";
        co_await Yield();
        log += "c";
    }
    Task<int> Count(int value) {
        co_await Yield();
        if (value < 0) throw ArgumentError("negative");
        co_return value * 2;
    }
    Task<> AddUp() {
        log += std::to_string(co_await Count(2) + co_await Count(3));
        try {
            co_await Count(-1);
        } catch (const ArgumentError&) {
            log += "!";
        }
    }
    Task<> Listen() {
        try {
            log += std::to_string(co_await First(arrivals));
            log += std::to_string(co_await First(arrivals));
        } catch (const OperationCancelled&) {
            // The x makes the cancellation visible in the log, and the rethrow lets the task still
            // end as cancelled.
            log += "x";
            throw;
        }
    }
    Task<> Nested() {
        // Started by this task, so cancelled with it.
        co_await Count(1);
        co_await Run();
    }
    Task<> Wait(Subject<>* subject, char mark) {
        co_await First(*subject);
        log += mark;
        // The mark '!' stands for a task that fails after its wait.
        if (mark == '!') throw ArgumentError("failed");
    }
    Task<> Race(std::vector<Task<>> tasks) { log += std::to_string(co_await WhenAny(std::move(tasks))); }
    Task<> Fail() {
        co_await Yield();
        throw ArgumentError("negative");
    }
    // The list is taken by value, so that it lives in the task itself for as long as the wait
    // lasts.
    Task<> All(std::vector<Task<>> tasks) {
        co_await WhenAll(std::move(tasks));
        log += "all";
    }
};

const Type<Train> Train::type{"Train", Object::type};

// What would be gone when a task goes on does not compile.
static_assert(Detail::AreSafeParameters<Train&, std::string, int*>());
// A task keeps copies of its parameters, but of a reference it keeps only the reference. A
// temporary string would be gone at the first wait, and so would the text behind a string_view.
static_assert(!Detail::AreSafeParameters<Train&, const std::string&>());
static_assert(!Detail::AreSafeParameters<std::string_view>());

class TaskTest : public testing::Test {
protected:
    Ref<Train> train = New<Train>();
};

TEST_F(TaskTest, RunsInsideTheCallUpToItsFirstWait) {
    StartTaskEndingWith(train, [&] { return train->Run(); });
    EXPECT_EQ(train->log, "a");
    Update();
    EXPECT_EQ(train->log, "ab");
    // One update is more than needed, so a step taken twice would show.
    Update(2);
    EXPECT_EQ(train->log, "abc");
}

TEST_F(TaskTest, HandsOverResultsAndErrors) {
    StartTaskEndingWith(train, [&] { return train->AddUp(); });
    // The three calls of Count run one after another and each waits for one update. The first two
    // give 4 + 6 = 10, and the third throws.
    Update(3);
    EXPECT_EQ(train->log, "10!");
}

TEST_F(TaskTest, EndsWithItsOwnerAndKeepsTheOwnersMemory) {
    Pin<Train> pin(train.Get());
    // The tasks use the raw pointer from the pin, because the reference reads as null once the
    // train is destroyed.
    StartTaskEndingWith(train, [train = pin.Get()] { return train->Run(); });
    StartTaskEndingWith(train, [train = pin.Get()] { return train->Listen(); });
    StartTaskEndingWith(train, [train = pin.Get()] { return train->Nested(); });
    Update();
    DestroyNow(train);
    // Run and Listen start with "a" and silence. The update adds "b" and lets Nested go on to its
    // own "a", and the destruction adds the "x" of Listen.
    EXPECT_EQ(pin->log, "abax") << "a wait for a stream ends at once";
    SweepObjects();
    Update(3);
    EXPECT_EQ(pin->log, "abax");
}

TEST_F(TaskTest, GoesOnInsideThePushOfAStream) {
    StartTaskEndingWith(train, [&] { return train->Listen(); });
    // The task goes on within Push and is waiting for the next value before Push returns.
    train->arrivals.Push(4);
    EXPECT_EQ(train->log, "4");
    train->arrivals.Complete();
    EXPECT_EQ(train->log, "40") << "a stream that ends without a value gives the default";

    ObservableValue<int> present(7);
    struct Reader : Object {
        int heard = 0;
        Task<> Read(ObservableValue<int>* value) { heard = co_await First(*value); }
    };
    Ref<Reader> reader = New<Reader>();
    StartTaskEndingWith(reader, [&] { return reader->Read(&present); });
    // A value that is already there is taken without any update.
    EXPECT_EQ(reader->heard, 7);
}

TEST_F(TaskTest, WhatAHandlerStartsDoesNotEndWithTheTaskThatPushed) {
    Ref<Train> listener = New<Train>();
    Subject<> whistle;
    std::vector<Task<>> kept;
    // This handler returns its task, which ties it to the listener. The next one keeps its task in
    // a list instead, which does not.
    whistle.Subscribe(listener.Get(), [&] { return listener->Run(); });
    whistle.Subscribe(listener.Get(), [&] { kept.push_back(listener->Run()); });
    CancellationSource pusher;
    StartTaskEndingWith(pusher.Token(), [&]() -> Task<> {
        whistle.Push();
        co_await Yield();
    });
    // Both tasks of the listener were started inside a push by this task, yet they must not be
    // cancelled along with it.
    pusher.Cancel();
    EXPECT_EQ(listener->log, "aa");
    Update();
    EXPECT_EQ(listener->log, "aabb");
    Pin<Train> pin(listener.Get());
    DestroyNow(listener);
    Update();
    // Only one "c" is added: the task in the list goes on, while the returned one was cancelled
    // with the listener.
    EXPECT_EQ(pin->log, "aabbc") << "the one that was returned ends with the listener";
}

TEST_F(TaskTest, AWaitEndsWithTheTaskAndWithItsToken) {
    // Round 0 cancels the task that waits and round 1 the token given to the wait. Both must look
    // the same from inside the task.
    for (int cancelled : {0, 1}) {
        CancellationSource sources[2];
        std::string log;
        auto start = [&](auto wait) {
            StartTaskEndingWith(sources[0].Token(), [&log, wait]() -> Task<> {
                try {
                    co_await wait();
                    log += "late ";
                } catch (const OperationCancelled&) {
                    log += "cancelled ";
                }
            });
        };
        CancellationToken token = sources[1].Token();
        start([&] { return First(train->arrivals, token); });
        start([&] { return StartTaskEndingWith(token, [&] { return train->Wait(&train->never, 'w'); }); });
        start([&] { return WaitFrames(0, token); });
        EXPECT_EQ(log, "");
        sources[cancelled].Cancel();
        // The stream and the inner task report at once. The wait for frames notices only in the
        // next update.
        EXPECT_EQ(log, "cancelled cancelled ") << cancelled;
        Update();
        EXPECT_EQ(log, "cancelled cancelled cancelled ") << cancelled;
    }
    train->never.Push();
    // The inner task runs under the second source, so it survives round 0 alone and writes a
    // single "w".
    EXPECT_EQ(train->log, "w") << "a task under another cancellation goes on without the one that waited";
}

TEST_F(TaskTest, WaitsForAnyAndForAll) {
    Subject<> a, b, c;
    auto waits = [&] {
        std::vector<Task<>> tasks;
        tasks.push_back(train->Wait(&a, 'a'));
        tasks.push_back(train->Wait(&b, 'b'));
        tasks.push_back(train->Wait(&c, '!'));
        return tasks;
    };
    StartTaskEndingWith(train, [&] { return train->Race(waits()); });
    b.Push();
    // The winner b writes its letter first, then the race adds its index, 1.
    EXPECT_EQ(train->log, "b1");

    std::string problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems += entry.text; });
    c.Push();
    EXPECT_THAT(problems, testing::HasSubstr("failed")) << "a loser's error is logged";
    // Lets the last loser of the race finish, so that it cannot write into the second half of the
    // test.
    a.Push();
    problems.clear();
    train->log.clear();

    auto waitsWithTwoFailures = waits();
    waitsWithTwoFailures.push_back(train->Fail());
    StartTaskEndingWith(train, [&] { return train->All(std::move(waitsWithTwoFailures)); });
    c.Push();
    a.Push();
    Update();
    // Two tasks have failed by now, but WhenAll keeps their errors until b is done as well.
    EXPECT_EQ(problems, "");
    b.Push();
    // WhenAll throws in the end, so "all" is never written.
    EXPECT_EQ(train->log, "!ab");
    EXPECT_THAT(problems, testing::HasSubstr("failed"));
    EXPECT_THAT(problems, testing::HasSubstr("negative")) << "no error is lost";
}

TEST_F(TaskTest, WhatNobodyCancelsEndsWithTheProgram) {
    // The task keeps the train in memory, and the train the stream that the task waits for.
    Pin<Train> pin(train.Get());
    train->Listen().Forget();
    // An empty token can never be cancelled, so this task is as unbound as the forgotten one
    // above.
    StartTaskEndingWith(CancellationToken(), [train = pin.Get()] { return train->Listen(); });
    DestroyNow(train);
    // Neither task was started as ending with the train, so its destruction does not cancel them.
    EXPECT_EQ(pin->log, "");
    TaskLoop::CancelAll();
    EXPECT_EQ(pin->log, "xx");

    // What begins after that waits again.
    train = New<Train>();
    StartTaskEndingWith(train, [&] { return train->Listen(); });
    EXPECT_EQ(train->log, "");
}

TEST_F(TaskTest, OtherErrorsAreLoggedAndCancellationsAreNot) {
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    // This throws before any wait, so the error arises while the task is still being started.
    StartTaskEndingWith(train, []() -> Task<> { throw ArgumentError("at once"); });
    StartTaskEndingWith(train, []() -> Task<> { throw OperationCancelled(); });
    {
        // The handle is dropped while the task still waits. The task goes on all the same, and its
        // error lands in the log since nobody can receive it.
        auto dropped = train->Count(-1);
    }
    Update();
    EXPECT_THAT(problems, testing::ElementsAre("Train, in a task: at once", "Train, in a task: negative"));
}

TEST_F(TaskTest, ConditionsAreFirstTestedInTheNextUpdate) {
    int tests = 0;
    struct Waiter : Object {
        Task<> Wait(int* tests) {
            // The first update counts to 1 and the second to 2, which meets the condition, so the
            // task goes on and sets 100 in that same update.
            co_await WaitUntil([tests] { return ++*tests == 2; });
            *tests = 100;
            try {
                // An empty condition is an error too, but it is reported in the next update and
                // not by the call.
                co_await WaitUntil({});
            } catch (const InvalidOperationError&) {
                *tests = 200;
            }
            co_await WaitWhile([]() -> bool { throw ArgumentError("broken"); });
        }
    };
    Ref<Waiter> waiter = New<Waiter>();
    std::string problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems += entry.text; });
    StartTaskEndingWith(waiter, [&] { return waiter->Wait(&tests); });
    EXPECT_EQ(tests, 0);
    Update();
    EXPECT_EQ(tests, 1);
    Update();
    EXPECT_EQ(tests, 100);
    Update();
    EXPECT_EQ(tests, 200);
    Update();
    // Waiter has no Type of its own, so the log names it as Object. The error thrown by the
    // condition came out of the wait and ended the task.
    EXPECT_EQ(problems, "Object, in a task: broken");
}

}  // namespace
}  // namespace Engine
