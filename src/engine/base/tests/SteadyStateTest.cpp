/*
 * Guards that a frame of a settled game takes no memory from the heap. Tasks, values, streams,
 * tweens and references all run in one small frame function. The first frames let buffers grow to
 * their lasting size, and only after that does an Allocations object start to count.
 */
#include <gtest/gtest.h>

#include "engine/base/Task.h"
#include "engine/base/Tween.h"
#include "engine/base/tests/Allocations.h"

namespace Engine {
namespace {

struct Blinker : Object {
    int frames = 0;
    Task<> Blink() {
        for (;;) {
            co_await Yield();
            co_await WaitFrames(0);
            frames++;
        }
    }
};

/// What the engine does in every frame of a steady game.
TEST(SteadyState, AllocatesNothing) {
    Ref<Blinker> blinker = New<Blinker>();
    // All 100 tasks add to the same counter.
    for (int i = 0; i < 100; i++) StartTaskEndingWith(blinker, [&] { return blinker->Blink(); });

    ObservableValue<int> value;
    Subject<> subject;
    int heard = 0;
    Subscription heardValue = value.Subscribe([&](int) { heard++; });
    Subscription heardSubject = subject.Stream().Map([] { return 1; }).Subscribe([&](int) { heard++; });

    float height = 0;
    // At 0.03 a frame, a length of 0.1 is over after about four frames, so loops and callbacks
    // fall into the measured part too.
    auto move = [&] { return Tween::To([&] { return height; }, [&](float x) { height = x; }, 1, 0.1f); };
    TweenSequence sequence;
    sequence.Append(move()).Join(move()).AppendCallback([&] { heard++; }).Append(move());
    sequence.SetLoops(Tween::endless, TweenLoop::YoYo);
    move().SetLoops(Tween::endless).OnStep([&] { heard++; });

    auto runFrame = [&](int frame) {
        TaskLoop::Run(TaskPhase::Update);
        Tweens::Update(0.03f, 0.03f);
        value.Set(frame);
        subject.Push();
        Ref<Blinker> copy = blinker;
        SweepObjects();
    };
    for (int i = 0; i < 10; i++) runFrame(i);
    Allocations allocations;
    for (int i = 10; i < 50; i++) runFrame(i);
    EXPECT_EQ(allocations.Count(), 0);
    // The value is heard 50 times, 0 on subscribing and then 1 to 49, and the subject 50 times.
    // More than 100 therefore takes the callbacks of the tweens.
    EXPECT_GT(heard, 100);
    EXPECT_GT(blinker->frames, 1000);
}

/// Tests the counter itself, without which the others could not fail.
TEST(SteadyState, AllocationsAreCounted) {
#if __has_feature(address_sanitizer)
    // In builds without the address sanitizer this test is empty.
    Allocations allocations;
    auto number = std::make_unique<int>(5);
    EXPECT_EQ(allocations.Count(), 1);
#endif
}

}  // namespace
}  // namespace Engine
