/*
 * Checks a timer that ticks at a given rate when polled once per frame, using a clock moved by
 * hand. Its flag chooses between keeping the average rate and waiting a full interval from each
 * tick.
 */
#include "zelk/app/time/FramerateTimingWatch.h"

#include <gtest/gtest.h>

#include "engine/base/Time.h"

namespace Zelk {
namespace {

using Engine::Clock;
using Engine::ManualClock;

TEST(FramerateTimingWatchTest, TicksAtItsRateWhateverTheFrames) {
    ManualClock clock;
    Clock::Replace(&clock);
    clock.Advance(100);
    FramerateTimingWatch watch(20), fromZero(20);
    EXPECT_TRUE(watch.IsTimingAndNext(false));
    clock.Advance(1.0 / 64);
    EXPECT_FALSE(watch.IsTiming());
    int ticks = 0, ticksFromZero = 0;
    for (int frame = 0; frame < 640; frame++) {  // 10 seconds.
        ticks += watch.IsTimingAndNext(false);
        // At 64 frames per second a tick is due after 3.2 frames, so counting from the last tick
        // waits for the fourth: 640 / 4 = 160.
        ticksFromZero += fromZero.IsTimingAndNext(true);
        clock.Advance(1.0 / 64);
    }
    EXPECT_NEAR(ticks, 200, 1);
    EXPECT_EQ(ticksFromZero, 160);  // Every fourth frame.

    // A long stop is no reason to hurry.
    clock.Advance(5);
    ticks = 0;
    for (int i = 0; i < 10; i++) ticks += watch.IsTimingAndNext(false);
    // Five seconds hold 100 ticks, but the missed ones are not made up.
    EXPECT_EQ(ticks, 2);
    watch.SetForceTiming();
    EXPECT_TRUE(watch.IsTiming());
}

TEST(FramerateTimingWatchTest, KeepsStepWithFrames) {
    ManualClock clock;
    Clock::Replace(&clock);
    for (int fps : {60, 30, 20, 12}) {
        FramerateTimingWatch watch{float(fps)};
        int ticks = 0;
        for (int frame = 0; frame < 600; frame++) {
            ticks += watch.IsTimingAndNext(true);
            clock.Advance(1 / 60.0);
        }
        // Each rate divides 60, so the count must be exact even though 1/60 has no exact binary
        // form.
        EXPECT_EQ(ticks, 10 * fps);
    }
}

}  // namespace
}  // namespace Zelk
