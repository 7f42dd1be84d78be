/*
 * Gives input tests a world that moves by hand: a manual clock and a recording device take the
 * place of the current ones, and frames run when a test calls Step. A test sends events as text,
 * steps, and compares that frame's touches with strings. Shutting down the loop and resetting
 * input and application afterwards keeps one test's state out of the next.
 */
#pragma once

#include <gmock/gmock.h>

#include "engine/base/Time.h"
#include "engine/device/Application.h"
#include "engine/device/RecordingDevice.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/scene/FrameLoop.h"

namespace Engine {

/// Steps frames by hand, on a device with a screen of 1000 x 500 pixels.
class InputFixture : public testing::Test {
protected:
    InputFixture() {
        Clock::Replace(&clock);
        Device::Replace(&device);
        device.screenSize = {1000, 500};
        FrameLoop::Shutdown();  // Time begins anew, with this clock.
    }
    ~InputFixture() override {
        FrameLoop::Shutdown();
        Input::Reset();
        Application::Reset();
    }

    void Step(int frames = 1) {
        for (int i = 0; i < frames; i++) {
            // The clock moves first, so the frame finds 0.02 s gone by; 50 steps make one second.
            clock.Advance(0.02);
            FrameLoop::Step();
        }
    }

    /// Events in their readable form.
    static void Send(std::initializer_list<const char*> lines) {
        for (const char* line : lines) Input::Send(InputEvent::FromText(line));
    }

    /// "0 Began 10,20"
    template <class Touches>
    static std::vector<std::string> Show(const Touches& touches) {
        // Indexed by the phase's number, so the order must match the enumeration.
        constexpr const char* phases[] = {"Began", "Moved", "Stationary", "Ended", "Cancelled"};
        std::vector<std::string> texts;
        for (const Touch& touch : touches)
            texts.push_back(std::to_string(touch.finger) + " " + phases[int(touch.phase)] + " " +
                            std::to_string(int(touch.position.x)) + "," +
                            std::to_string(int(touch.position.y)));
        return texts;
    }

    ManualClock clock;
    RecordingDevice device;
};

}  // namespace Engine
