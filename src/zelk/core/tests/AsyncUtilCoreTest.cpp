/*
 * Checks when tasks are cancelled, which clock the delays follow and what reaches the log. Tests
 * start work on a fixture object, move time on with Step, and read the events that were written on
 * the way. A task that was cut short shows by the text it did not write.
 */
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/core/tests/FrameFixture.h"

namespace Zelk {
namespace {

class Torch : public Component {
public:
    static const Type<Torch> type;
    std::string events;

    // Writes "on " when it starts and "off " two frames later, so an "on " without its "off "
    // means that it was cancelled in between.
    Task<> Blink() {
        events += "on ";
        co_await WaitFrame(2);
        events += "off ";
    }
};
const Type<Torch> Torch::type{"Torch", Component::type};

/// Blinks from the beginning.
class Firefly final : public Torch {
public:
    static const Type<Firefly> type;

private:
    void OnCreate() override { blinking.push_back(Blink()); }
    std::vector<Task<>> blinking;
};
const Type<Firefly> Firefly::type{"Firefly", Torch::type};

class AsyncUtilCoreTest : public FrameFixture {
protected:
    Ref<SceneObject> object = SceneObject::Create("Torch");
    Ref<Torch> torch = object->AddComponent<Torch>();
};

TEST_F(AsyncUtilCoreTest, WorkEndsWithTheSceneObjectOfItsOwner) {
    // Keeps the component readable after it is destroyed below, because its events are still
    // compared then.
    Pin<Torch> kept(torch.Get());
    AsyncForget(torch, [this] { return torch->Blink(); });
    Step(2);
    EXPECT_EQ(torch->events, "on off ");
    AsyncForget(torch, [this] { return torch->Blink(); });
    // Only the component goes while the second blink waits. Its object lives on, so the "off "
    // still comes.
    DestroyNow(torch);
    Step(2);
    EXPECT_EQ(kept->events, "on off on off ");
    AsyncForget(object, [kept] { return kept->Blink(); });
    DelayFrames(object, 1, [kept] { kept->events += "late"; });
    // Now the object itself goes: the third blink stays at "on ", and the delayed "late" is never
    // added.
    DestroyNow(object);
    Step(3);
    EXPECT_EQ(kept->events, "on off on off on ");
}

TEST_F(AsyncUtilCoreTest, WhatAComponentBeginsDoesNotEndWithTheTaskThatMadeIt) {
    Ref<Firefly> firefly;
    CancellationSource maker;
    AsyncForget(maker.Token(), [&]() -> Task<> {
        firefly = object->AddComponent<Firefly>();
        co_await WaitFrame(1);
    });
    // Cancels the maker while it waits for its frame. The blinking that OnCreate began inside that
    // task must still reach its "off ".
    maker.Cancel();
    Step(2);
    EXPECT_EQ(firefly->events, "on off ");
}

TEST_F(AsyncUtilCoreTest, WhatBelongsToNobodyEndsWithTheProgram) {
    Subject<> never;
    auto kept = std::make_shared<int>();
    std::weak_ptr<int> left = kept;
    // The closure takes over the last strong pointer, so the weak one tells whether the function
    // is still held. The awaited subject never sends anything, which leaves cancellation as the
    // only way out.
    AsyncForget([&never, kept = std::move(kept)]() -> Task<> { co_await First(never); });
    EXPECT_FALSE(left.expired());
    // No Step follows: quitting has to release the task and its captures at once.
    Application::Quit();
    EXPECT_TRUE(left.expired());
}

TEST_F(AsyncUtilCoreTest, SecondsCountByTheirClockInWholeMilliseconds) {
    std::string events;
    auto note = [&](const char* event) { return [&events, event] { events += event; }; };
    Time::SetScale(0);
    DelayScaledSeconds(object, 0.5f, note("scaled "));
    DelaySeconds(object, 0.5f, note("unscaled "));
    // 0.4 ms is cut to 0, yet the action waits for the next step and does not run inside the call.
    DelaySeconds(object, 0.0004f, note("at once "));
    EXPECT_EQ(events, "");
    Step();
    EXPECT_EQ(events, "at once ");
    // With the step before, that makes 32, which is when the half second is reached. The scaled
    // delay has not moved, as the time scale is 0.
    Step(31);
    EXPECT_EQ(events, "at once unscaled ");
    Step(100);
    Time::SetScale(1);
    // The 100 steps at scale 0 counted for nothing, so the scaled delay needs its full 32 steps
    // from here: 31 are too few, and the next one completes it.
    Step(31);
    EXPECT_EQ(events, "at once unscaled ");
    Step();
    EXPECT_EQ(events, "at once unscaled scaled ");
}

TEST_F(AsyncUtilCoreTest, CallsSomethingInEachOfSomeFrames) {
    std::vector<std::int64_t> frames;
    std::int64_t now = Time::Frame();
    // The first call comes before any Step, hence the offset 0. Five steps follow to show that
    // nothing is called after the third.
    UpdateNFrames(object, 3, [&] { frames.push_back(Time::Frame() - now); });
    Step(5);
    EXPECT_THAT(frames, testing::ElementsAre(0, 1, 2));
}

TEST_F(AsyncUtilCoreTest, OnlyRealErrorsAreLogged) {
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) { log.push_back(entry.text); });
    Task<> cancelled = Async([]() -> Task<> { throw OperationCancelled(); });
    Task<> broken = Async([]() -> Task<> { throw ArgumentError("broken"); });
    // Both functions throw without waiting, so their tasks are over before any frame passes.
    EXPECT_TRUE(cancelled.IsDone() && broken.IsDone());
    CancellationSource source;
    Task<> stopped = Async(source.Token(), [this] { return torch->Blink(); });
    source.Cancel();
    Step(3);
    EXPECT_TRUE(stopped.IsDone());
    EXPECT_EQ(torch->events, "on ");
    AsyncForget(torch, []() -> Task<> { throw ArgumentError("broken"); });
    // Four tasks failed or were cancelled, but only the two real errors appear. The one from Async
    // has a general label, the forgotten one names its owner.
    EXPECT_THAT(log, testing::ElementsAre("A task: broken", "Torch of 'Torch', in a task: broken"));
}

}  // namespace
}  // namespace Zelk
