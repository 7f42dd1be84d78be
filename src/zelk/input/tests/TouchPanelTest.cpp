#include "zelk/input/touch/TouchPanel.h"

#include "engine/base/tests/Allocations.h"
#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/Camera.h"
#include "engine/ui/controls/Button.h"
#include "zelk/app/display/DummyCamera.h"
#include "zelk/input/marks/TouchPointManager.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using State = TouchEventData::CameraState;
using Depth = TouchEventData::WroldPositionCalcurator;

/// The panel of the screen, before a camera that looks at the plane z = 0 from 10 m away.
class TouchPanelTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        SetScreen(640, 360);
        Ref<SceneObject> eye = SceneObject::Create("Camera");
        eye->SetTag("MainCamera");
        camera = eye->AddComponent<Camera>();
        eye->GetTransform()->SetPosition({0, 0, -10});
        camera->isOrthographic = true;
        camera->orthographicSize = 18;  // A metre is ten pixels.
        DummyCamera::OffSettings(*camera);
        panel = ScreenTouchPanel::Instance();
        Step();
    }
    void TearDown() override {
        LibraryUiTest::TearDown();
        Input::Reset();
    }

    /// Sends events in their readable form, parted by semicolons, and plays a frame.
    void Play(std::string_view events) {
        for (std::size_t at = 0; at < events.size();) {
            std::size_t end = std::min(events.find("; ", at), events.size());
            Input::Send(InputEvent::FromText(events.substr(at, end - at)));
            at = end + 2;
        }
        Step();
    }

    /// Writes down what the panel tells from now on.
    void Listen() {
        auto touches = [this](const char* name, const Observable<TouchEventData>& stream) {
            stream.Subscribe(&*camera, [this, name](const TouchEventData& touch) {
                heard +=
                    std::string(heard.empty() ? "" : ", ") + name + " " + std::to_string(touch.PointerId());
            });
        };
        auto pinches = [this](const char* name, const Observable<PinchEventData>& stream) {
            stream.Subscribe(&*camera, [this, name](const PinchEventData&) {
                heard += std::string(heard.empty() ? "" : ", ") + name;
            });
        };
        touches("down", panel->OnSingleDown());
        touches("up", panel->OnSingleUp());
        touches("cancel", panel->OnSingleCancel());
        touches("drag", panel->OnSingleDrag());
        touches("each down", panel->OnMultiDown());
        touches("each up", panel->OnMultiUp());
        touches("each drag", panel->OnMultiDrag());
        pinches("begin", panel->OnPinchBegin());
        pinches("pinch", panel->OnPinch());
        pinches("end", panel->OnPinchEnd());
    }

    Ref<Camera> camera;
    Ref<TouchPanel> panel;
    std::string heard;
};

TEST_F(TouchPanelTest, ShadersKnowWhereTheWorldIsTouched) {
    TouchPointManager::Instance();
    Play("touch 0 down 160 90");
    EXPECT_EQ(Graphics::Globals().GetVector("_Zelk_TouchPos"), (Vector4{0.25f, 0.25f, 0, 0}));
    Play("touch 0 up 160 90");
    EXPECT_EQ(TouchPointManager::Instance()->TouchPosRate(), (Vector2{0.25f, 0.25f}));
}

TEST_F(TouchPanelTest, TellsWhatTheFingersAreToEachOther) {
    Listen();
    struct Case {
        const char* events;
        const char* heard;
    };
    for (const Case& each : {
             Case{"touch 0 down 50 50", "each down 0, down 0"},
             {"touch 0 move 55 50", ""},  // Not far enough for a drag.
             {"touch 0 move 70 50", "each drag 0, drag 0"},
             {"touch 1 down 90 50", "each down 1, cancel 0, begin"},
             {"touch 0 move 60 50", "each drag 0, pinch"},
             {"touch 2 down 90 90", "each down 2"},
             {"touch 1 up 90 50", "each up 1, end"},
             // Those that have been in a pinch do not take part any more.
             {"touch 0 move 50 50", "each drag 0"},
             {"touch 3 down 20 20", "each down 3, down 3"},
             {"touch 0 up 50 50; touch 2 up 90 90", "each up 0, each up 2"},
             // The system takes the touch away: that is no tap.
             {"touch 3 cancel", "each up 3, cancel 3"},
             {"touch 0 down 50 50", "each down 0, down 0"},
             {"touch 0 up 50 50", "each up 0, up 0"},
         }) {
        heard.clear();
        Play(each.events);
        EXPECT_EQ(heard, each.heard) << each.events;
    }
    EXPECT_EQ(panel->FingerCount(), 0);

    // A panel that goes away lets all of them go, and is as good as new when it comes back.
    Play("touch 0 down 50 50; touch 1 down 90 50");
    heard.clear();
    panel->SetEnabled(false);
    EXPECT_EQ(heard, "each up 1, end, each up 0");
    panel->SetEnabled(true);
    Play("touch 0 up 50 50; touch 1 up 90 50");
    heard.clear();
    Play("touch 0 down 50 50");
    EXPECT_EQ(heard, "each down 0, down 0");
}

TEST_F(TouchPanelTest, AFingerThatLeavesStillCountsAndLeavesOnce) {
    std::vector<int> counts;
    auto note = [&](const auto&) {
        counts.push_back(panel->FingerCount());
        PointerEvent again;
        panel->OnPointerUp(again);
    };
    panel->OnMultiUp().Subscribe(&*camera, note);
    panel->OnSingleUp().Subscribe(&*camera, note);
    Play("touch 0 down 50 50");
    Play("touch 0 up 50 50");
    EXPECT_THAT(counts, testing::ElementsAre(1, 1));
    EXPECT_EQ(panel->FingerCount(), 0);
}

TEST_F(TouchPanelTest, APinchThatHasNotBegunDoesNotEnd) {
    Listen();
    panel->OnSingleCancel().Subscribe(&*camera, [this](const TouchEventData&) { panel->SetEnabled(false); });
    Play("touch 0 down 50 50; touch 1 down 90 50");
    EXPECT_EQ(heard, "each down 0, down 0, each down 1, cancel 0, each up 1, each up 0");
    EXPECT_FALSE(panel->IsNowPinching());
}

TEST_F(TouchPanelTest, APanelThatLiesBeforeAnotherLeavesPinchesToIt) {
    Read("UI: {+Canvas: , Toy: {rect: bottom-left 0 0 100 100, +TouchArea: , +Zelk::TouchPanel: }}");
    auto& toy = Get<TouchPanel>("Toy");
    toy.LeavePinchesTo(panel);
    std::string ofToy;
    auto note = [&](const char* name, const Observable<TouchEventData>& stream) {
        stream.Subscribe(&*camera, [&, name](const TouchEventData&) { ofToy += name; });
    };
    note("down ", toy.OnSingleDown());
    note("drag ", toy.OnSingleDrag());
    note("up ", toy.OnSingleUp());
    note("cancel ", toy.OnSingleCancel());
    float scale = 1;
    panel->OnPinch().Subscribe(&*camera, [&](const PinchEventData& pinch) { scale *= pinch.ScaleFactor(); });
    auto spread = [&](int from) {
        for (int x = from; x < from + 60; x += 6) Play("touch 1 move " + std::to_string(x) + " 50");
        Play("touch 0 up 20 50; touch 1 up " + std::to_string(from + 60) + " 50");
    };
    // Both on the toy, and then each of them beside it.
    Play("touch 0 down 20 50");
    Play("touch 1 down 80 50");
    spread(80);
    EXPECT_LT(scale, 0.8f);
    EXPECT_EQ(std::exchange(ofToy, ""), "down cancel ");
    scale = 1;
    Play("touch 0 down 20 50");
    Play("touch 1 down 120 50");
    spread(120);
    EXPECT_LT(scale, 0.8f);
    EXPECT_EQ(std::exchange(ofToy, ""), "down cancel ");
    scale = 1;
    Play("touch 0 down 120 50");
    Play("touch 1 down 80 50");
    for (int x = 80; x > 20; x -= 6) Play("touch 1 move " + std::to_string(x) + " 50");
    Play("touch 0 up 120 50; touch 1 up 20 50");
    EXPECT_LT(scale, 0.8f);
    EXPECT_EQ(ofToy, "");
    // The wheel does not care either.
    scale = 1;
    Play("mouse move 50 50");
    Play("wheel 0 1");
    EXPECT_LT(scale, 0.98f);
    EXPECT_EQ(toy.FingerCount() + panel->FingerCount(), 0);
    Play("touch 0 down 20 50");
    Play("touch 0 up 20 50");
    EXPECT_EQ(ofToy, "down up ");
}

TEST_F(TouchPanelTest, APinchGoesOnWithoutThePanelThatHasLeftItToAnother) {
    Read("UI: {+Canvas: , Toy: {rect: bottom-left 0 0 100 100, +TouchArea: , +Zelk::TouchPanel: }}");
    auto& toy = Get<TouchPanel>("Toy");
    toy.LeavePinchesTo(panel);
    float scale = 1;
    panel->OnPinch().Subscribe(&*camera, [&](const PinchEventData& pinch) { scale *= pinch.ScaleFactor(); });
    Play("touch 0 down 20 50");
    Play("touch 1 down 80 50");
    Find("Toy")->SetActive(false);
    for (int x = 100; x < 160; x += 6) Play("touch 1 move " + std::to_string(x) + " 50");
    EXPECT_LT(scale, 0.8f);
    Play("touch 0 up 20 50; touch 1 up 160 50");
    EXPECT_EQ(panel->FingerCount(), 0);
    Find("Toy")->SetActive(true);
    Play("touch 0 down 20 50");
    EXPECT_EQ(toy.FingerCount(), 1);
}

TEST_F(TouchPanelTest, TheMouseMovesAndPinchesOnlyWhatLiesOpen) {
    Read(R"(
UI:
  +Canvas:
  List: {rect: bottom-left 0 0 60 108, +TouchArea: }
)");
    Vector2 moved;
    float scale = 1;
    panel->OnPinch().Subscribe(&*camera, [&](const PinchEventData& pinch) {
        moved += pinch.centerData.GetScreenPositionSmooth() - pinch.centerData.GetScreenPrevPositionSmooth();
        scale *= pinch.ScaleFactor();
    });
    Play("mouse move 30 50");
    Play("wheel 0 1");
    EXPECT_EQ(scale, 1);
    Play("mouse move 100 50");
    Play("wheel 0 1");
    EXPECT_LT(scale, 0.95f);
    EXPECT_NEAR(Length(moved), 0, 0.01f);

    // Where the right button went down decides.
    scale = 1;
    Play("mouse Right down");
    for (int x = 95; x >= 25; x -= 10) Play("mouse move " + std::to_string(x) + " 50");
    EXPECT_LT(moved.x, -20);
    EXPECT_NEAR(scale, 1, 0.001f);
    Play("mouse Right up");
    moved = {};
    Play("mouse Right down");
    for (int x = 35; x <= 105; x += 10) Play("mouse move " + std::to_string(x) + " 50");
    EXPECT_EQ(moved, Vector2());
    EXPECT_EQ(panel->FingerCount(), 0);
}

TEST_F(TouchPanelTest, WhoListensMayLetTouchesThrough) {
    Listen();
    panel->OnRaycast().Subscribe(&*camera, [](const TouchPanel::TouchAndRaycastEventData& question) {
        question.raycst.valid = question.touch.GetScreenPosition().x < 90;
    });
    Play("touch 0 down 100 50");
    EXPECT_EQ(heard, "");
    Play("touch 1 down 80 50");
    EXPECT_EQ(heard, "each down 1, down 1");
}

TEST_F(TouchPanelTest, KnowsTheWorldBelowTheFinger) {
    Play("touch 0 down 320 180");
    const TouchEventData& touch = panel->FingerData(0);
    EXPECT_TRUE(touch.IsFinger());
    EXPECT_FALSE(touch.IsMoved());
    Vector3 start = *touch.GetWorldPosition({});
    EXPECT_NEAR(Length(start), 0, 1e-4f);
    Play("touch 0 move 350 180");
    EXPECT_NEAR(touch.GetWorldDelta({}, State::Latest)->x, 3, 1e-4f);
    EXPECT_NEAR(touch.GetWorldVelocity({}, State::AtTheTime)->x, 180, 0.1f);
    EXPECT_NEAR(touch.GetScreenVelocity().x, 1800, 1);
    EXPECT_NEAR(touch.GetWorldPosition(Depth::ZPlane(5))->z, 5, 1e-4f);
    EXPECT_NEAR(touch.GetWorldPosition(Depth::CameraAtPlane({0, 0, 7}))->z, 7, 1e-4f);
    EXPECT_FALSE(touch.GetWorldPosition(Depth::ZPlane(-20)));
    EXPECT_FALSE(touch.GetWorldPosition(Depth::Collider(~0u)));
    // The finger rests.
    Step();
    EXPECT_EQ(touch.ViewportVelocity(), Vector2());

    // What was touched stays below the finger, and is found with the camera of that time.
    touch.MoveCamera2D(*camera);
    EXPECT_NEAR(camera->GetTransform()->Position().x, -3, 1e-4f);
    Step();
    EXPECT_NEAR(touch.GetWorldPosition({})->x, 0, 1e-4f);
    EXPECT_NEAR(touch.GetWorldDownPosition({}, State::AtTheTime)->x, 0, 1e-4f);
    EXPECT_NEAR(touch.GetWorldDownPosition({}, State::Latest)->x, -3, 1e-4f);

    // Lifted above the finger, where it can be seen; not for the mouse.
    float y = touch.GetScreenPosition().y;
    auto offset = panel->RegisterFingerOffset(true);
    EXPECT_NEAR(touch.GetScreenPosition(ScreenUnit::CM).y,
                ScreenUnitExt::Convert(y, ScreenUnit::Pixel, ScreenUnit::CM) + 0.4f, 1e-4f);
    Play("touch 0 up 350 180; mouse move 320 180; mouse Left down");
    EXPECT_FALSE(panel->FingerData(0).IsFinger());
    EXPECT_NEAR(panel->FingerData(0).GetScreenPosition().y, 180, 1e-3f);
}

TEST_F(TouchPanelTest, TwoFingersHoldWhatTheyTouch) {
    panel->OnPinchPressing().Subscribe(
        &*camera, [&](const PinchEventData& pinch) { pinch.ApplyCameraScale2D(*camera); });
    int left = 250, right = 390;
    auto pixels = [](int x) { return std::to_string(x) + " 180"; };
    auto middle = [&] { return camera->ScreenToWorld({float(left + right) / 2, 180, 10}).x; };
    Play("touch 0 down " + pixels(left) + "; touch 1 down " + pixels(right));
    // The way to the begin of a drag does not count.
    Play("touch 0 move " + pixels(left -= 12) + "; touch 1 move " + pixels(right += 12));
    Step(3);
    float touched = middle(), size = camera->orthographicSize, distance = float(right - left);
    // They spread to twice their distance, and go to the right.
    for (int i = 0; i < 20; i++)
        Play("touch 0 move " + pixels(left += 1) + "; touch 1 move " + pixels(right += 8));
    Step(3);
    EXPECT_NEAR(camera->orthographicSize, size * distance / float(right - left), 0.01f);
    EXPECT_NEAR(middle(), touched, 0.01f);
}

TEST_F(TouchPanelTest, ThePointBetweenTwoFingersDragsLikeOne) {
    panel->OnPinchPressing().Subscribe(
        &*camera, [&](const PinchEventData& pinch) { pinch.centerData.MoveCamera2D(*camera); });
    Play("touch 0 down 250 180; touch 1 down 390 180");
    Play("touch 0 move 230 180; touch 1 move 410 180");
    float touched = camera->ScreenToWorld({320, 180, 10}).x;
    Play("touch 0 move 260 180; touch 1 move 440 180");
    EXPECT_NEAR(camera->ScreenToWorld({350, 180, 10}).x, touched, 0.01f);
}

TEST_F(TouchPanelTest, APinchKnowsItsTurnAndScale) {
    // One finger on the axis of the other, turning through the place where angles wrap.
    float turned = 0;
    panel->OnPinchPressing().Subscribe(&*camera,
                                       [&](const PinchEventData& pinch) { turned += pinch.RotationDelta(); });
    auto at = [](float degrees) {
        return std::to_string(320 - 100 * std::cos(Radians(degrees))) + " " +
               std::to_string(180 - 100 * std::sin(Radians(degrees)));
    };
    Play("touch 0 down " + at(-30) + "; touch 1 down 320 180");
    for (float angle = -30; angle <= 30; angle += 2) Play("touch 0 move " + at(angle));
    Step(3);
    EXPECT_NEAR(turned, 56, 1);  // But for the way to the begin of the drag.

    PinchEventData pinch(*panel);
    pinch.prevPinchDistance = 100;
    pinch.pinchDistance = 200;
    EXPECT_EQ(pinch.Scale(10, 5, 40, 1), 5);
    EXPECT_EQ(pinch.Scale(10, 5, 40, 0.5f), 7.5f);
    EXPECT_EQ(pinch.Scale(10, 5, 40, 0), 10);
}

TEST_F(TouchPanelTest, TouchesNeedNoMemoryOnceThereWereSome) {
    TouchPanel& quiet = *panel;
    PointerEvent events[10];
    auto playAll = [&] {
        for (int i = 0; i < 10; i++) {
            events[i].pointer = i;
            events[i].position = {float(20 + i * 10), 50};
            quiet.OnPointerDown(events[i]);
        }
        for (PointerEvent& event : events) {
            event.position.y += 20;
            quiet.OnDrag(event);
        }
        for (PointerEvent& event : events) quiet.OnPointerUp(event);
    };
    playAll();
    Allocations allocations;
    playAll();
    EXPECT_EQ(allocations.Count(), 0);

    // The same with all that takes part in a frame. The driver takes some memory for each picture.
    Allocations ofDriver;
    Step(10);
    int usual = ofDriver.Count();
    auto moveAll = [this](InputEvent::Kind kind, float y) {
        for (int i = 0; i < 10; i++) Input::Send({kind, i, 0, {float(20 + i * 10), y, 0}});
        Step();
    };
    moveAll(InputEvent::Kind::TouchDown, 10);
    for (float y = 20; y < 60; y++) moveAll(InputEvent::Kind::TouchMove, y);
    Allocations ofFrames;
    for (float y = 60; y < 70; y++) moveAll(InputEvent::Kind::TouchMove, y);
    EXPECT_TRUE(panel->IsNowPinching());
    EXPECT_EQ(ofFrames.Count(), usual);
}

TEST_F(TouchPanelTest, LengthsAndPointsOfTheScreen) {
    using enum ScreenUnit;
    EXPECT_FLOAT_EQ(ScreenUnitExt::Convert(1, Inch, CM), 2.54f);
    EXPECT_FLOAT_EQ(ScreenUnitExt::Convert(2.54f, CM, Pixel), ScreenUnitExt::Convert(1, Inch, Pixel));
    EXPECT_EQ(ScreenUnitExt::Convert(Vector2{320, 90}, Pixel, Viewport), (Vector2{0.5f, 0.25f}));
    EXPECT_EQ(ScreenUnitExt::Convert(Vector2{0.5f, 0.25f}, Viewport, Pixel), (Vector2{320, 90}));
    EXPECT_EQ((ViewportPoint{{1, 1}}.ToScreen(nullptr, Pixel)), Vector2());
    EXPECT_EQ((ViewportPoint{{0.5f, 0.5f}}.ToScreen(nullptr, Viewport)), (Vector2{0.5f, 0.5f}));
    EXPECT_EQ(ScreenUnitExt::Convert(5, Unknown, Pixel), 0);
    EXPECT_EQ(ScreenCMValue{0}.GetHashCode(), ScreenCMValue{-0.f}.GetHashCode());
    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged = entry.text; });
    EXPECT_EQ(ScreenUnitExt::Convert(5, Viewport, Viewport), 0);
    EXPECT_EQ(logged, "Invalid Convert");
}

}  // namespace
}  // namespace Zelk
