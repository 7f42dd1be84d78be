#include "engine/base/Task.h"

#include <gmock/gmock.h>

#include "engine/base/Errors.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

void Update(int times = 1) {
    for (int i = 0; i < times; i++) TaskLoop::Run(TaskPhase::Update);
}

struct Train : Object {
    std::string log;
    Subject<int> arrivals;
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
        if (mark == '!') throw ArgumentError("failed");
    }
    Task<> Race(std::vector<Task<>> tasks) { log += std::to_string(co_await WhenAny(std::move(tasks))); }
    Task<> Fail() {
        co_await Yield();
        throw ArgumentError("negative");
    }
    Task<> All(std::vector<Task<>> tasks) {
        co_await WhenAll(std::move(tasks));
        log += "all";
    }
};

// What would be gone when a task goes on does not compile.
static_assert(Detail::AreSafeParameters<Train&, std::string, int*>());
static_assert(!Detail::AreSafeParameters<Train&, const std::string&>());
static_assert(!Detail::AreSafeParameters<std::string_view>());

class TaskTest : public testing::Test {
protected:
    Ref<Train> train = New<Train>();
};

TEST_F(TaskTest, RunsInsideTheCallUpToItsFirstWait) {
    StartTask(train, [&] { return train->Run(); });
    EXPECT_EQ(train->log, "a");
    Update();
    EXPECT_EQ(train->log, "ab");
    Update(2);
    EXPECT_EQ(train->log, "abc");
}

TEST_F(TaskTest, HandsOverResultsAndErrors) {
    StartTask(train, [&] { return train->AddUp(); });
    Update(3);
    EXPECT_EQ(train->log, "10!");
}

TEST_F(TaskTest, EndsWithItsOwnerAndKeepsTheOwnersMemory) {
    Pin<Train> pin(train.Get());
    StartTask(train, [train = pin.Get()] { return train->Run(); });
    StartTask(train, [train = pin.Get()] { return train->Listen(); });
    StartTask(train, [train = pin.Get()] { return train->Nested(); });
    Update();
    DestroyNow(train);
    EXPECT_EQ(pin->log, "abax") << "a wait for a stream ends at once";
    SweepObjects();
    Update(3);
    EXPECT_EQ(pin->log, "abax");
}

TEST_F(TaskTest, GoesOnInsideThePushOfAStream) {
    StartTask(train, [&] { return train->Listen(); });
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
    StartTask(reader, [&] { return reader->Read(&present); });
    EXPECT_EQ(reader->heard, 7);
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
    StartTask(train, [&] { return train->Race(waits()); });
    b.Push();
    EXPECT_EQ(train->log, "b1");

    std::string problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems += entry.text; });
    c.Push();
    EXPECT_THAT(problems, testing::HasSubstr("failed")) << "a loser's error is logged";
    a.Push();
    problems.clear();
    train->log.clear();

    auto waitsWithTwoFailures = waits();
    waitsWithTwoFailures.push_back(train->Fail());
    StartTask(train, [&] { return train->All(std::move(waitsWithTwoFailures)); });
    c.Push();
    a.Push();
    Update();
    EXPECT_EQ(problems, "");
    b.Push();
    EXPECT_EQ(train->log, "!ab");
    EXPECT_THAT(problems, testing::HasSubstr("failed"));
    EXPECT_THAT(problems, testing::HasSubstr("negative")) << "no error is lost";
}

TEST_F(TaskTest, OtherErrorsAreLoggedAndCancellationsAreNot) {
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    StartTask(train, []() -> Task<> { throw ArgumentError("at once"); });
    StartTask(train, []() -> Task<> { throw OperationCancelled(); });
    {
        auto dropped = train->Count(-1);
    }
    Update();
    EXPECT_THAT(problems, testing::ElementsAre("A task: at once", "A task: negative"));
}

TEST_F(TaskTest, ConditionsAreFirstTestedInTheNextUpdate) {
    int tests = 0;
    struct Waiter : Object {
        Task<> Wait(int* tests) {
            co_await WaitUntil([tests] { return ++*tests == 2; });
            *tests = 100;
            try {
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
    StartTask(waiter, [&] { return waiter->Wait(&tests); });
    EXPECT_EQ(tests, 0);
    Update();
    EXPECT_EQ(tests, 1);
    Update();
    EXPECT_EQ(tests, 100);
    Update();
    EXPECT_EQ(tests, 200);
    Update();
    EXPECT_EQ(problems, "A task: broken");
}

}  // namespace
}  // namespace Engine
