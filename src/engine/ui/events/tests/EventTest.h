#pragma once

#include "engine/base/Tween.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/ui/tests/UiTest.h"

namespace Engine {

/// A UI of 640 x 320 pixels, and a player's hands.
class EventTest : public UiTest {
protected:
    ~EventTest() override { Input::Reset(); }
    void SetUp() override { SetScreen(640, 320); }

    /// Sends events in their readable form, all for the next frame, and runs that.
    void Play(std::initializer_list<const char*> lines) {
        for (const char* line : lines) Input::Send(InputEvent::FromText(line));
        Step();
    }
    /// Also moves tweens, which the engine leaves to others.
    void StepSeconds(float seconds) {
        for (float time = 0; time < seconds; time += 1 / 60.f) {
            Step();
            Tweens::Update(1 / 60.f, 1 / 60.f);
        }
    }
};

}  // namespace Engine
