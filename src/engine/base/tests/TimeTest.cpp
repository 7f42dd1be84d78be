#include "engine/base/Time.h"

#include <gtest/gtest.h>

#include "engine/scene/FrameLoop.h"

namespace Engine {
namespace {

/// As when the program runs without a window.
TEST(TimeTest, BeginsWithTheClockThatItIsGiven) {
    ManualClock clock;
    clock.Advance(100);
    Clock::Replace(&clock);
    EXPECT_EQ(Time::RealSinceStart(), 0);
    clock.Advance(0.25);
    FrameLoop::Step();
    EXPECT_EQ(Time::RealSinceStart(), 0.25);
    EXPECT_EQ(Time::UnscaledDelta(), 0.25f);
    FrameLoop::Shutdown();
}

}  // namespace
}  // namespace Engine
