#pragma once

#include "engine/base/Log.h"
#include "engine/device/Application.h"
#include "engine/input/Input.h"
#include "engine/input/InputPlayer.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/tests/UiTest.h"
#include "zelk/app/program/ApplicationUtil.h"
#include "zelk/app/time/TimeManager.h"
#include "zelk/core/objects/SingletonUtil.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/layers/UIRectTransformBase.h"

namespace Zelk {

/// The library's managers at work on a screen of 192 x 108 pixels, so that ten units of a layer are a pixel.
/// Frames take 1/60 of a second.
class LibraryUiTest : public UiTest {
protected:
    void SetUp() override {
        FrameLoop::Shutdown();  // Time begins anew, with the test's clock.
        SetScreen(192, 108);
        ApplicationUtil::Initialize();
        TimeManager::Instance();
        UIRectTransformManager::Instance();
        SceneObject::Create("EventSystem")->AddComponent<EventSystem>();
        Step();
    }
    void TearDown() override {
        SingletonUtil::FinishAll();
        Application::Reset();
        Input::Reset();
        UiTest::TearDown();
    }

    using UiTest::Step;
    void Step(int frames) {
        for (int i = 0; i < frames; i++) Step();
    }
    void StepSeconds(double seconds) { Step(int(std::ceil(seconds * 60 - 0.01))); }

    void Do(Task<> action) {
        for (int i = 0; i < 100 && !action.IsDone(); i++) Step();
    }
    void Tap(Vector2 pixel) { Do(InputPlayer::Tap(pixel, 2)); }
    /// In its middle. What lies over it takes the touch.
    void Tap(const Ref<SceneObject>& object) {
        Tap(object->GetComponent<UiComponent>().ScreenArea().Center());
    }
};

}  // namespace Zelk
