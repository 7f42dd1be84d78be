#pragma once

#include <gmock/gmock.h>

#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/scene/FrameLoop.h"
#include "engine/scene/SceneObject.h"
#include "zelk/core/Fwd.h"
#include "zelk/core/objects/SingletonUtil.h"

namespace Zelk {

/// Frames of 1/64 of a second, which add up exactly.
class FrameFixture : public testing::Test {
protected:
    FrameFixture() {
        Clock::Replace(&clock);
        FrameLoop::Step();  // The first frame has no length.
    }
    ~FrameFixture() override {
        SingletonUtil::FinishAll();
        FrameLoop::Shutdown();
        Application::Reset();
    }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; i++) {
            clock.Advance(1.0 / 64);
            FrameLoop::Step();
        }
    }

    ManualClock clock;
};

}  // namespace Zelk
