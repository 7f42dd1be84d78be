#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/VirtualMouse.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Sprite.h"
#include "engine/ui/controls/Button.h"
#include "zelk/input/gamepad/CursorToSelectable.h"
#include "zelk/input/gamepad/GamePadDragAssist.h"
#include "zelk/input/gamepad/GamepadCameraAssist.h"
#include "zelk/input/gamepad/GamepadInformationBar.h"
#include "zelk/input/gamepad/InputActionWithHelp.h"
#include "zelk/input/gamepad/NextSelectable.h"
#include "zelk/ui/back/BackButtonManager.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

/// A player with a gamepad.
class GamepadTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        SetScreen(640, 360);
        monitor = InputMonitor::Instance();
        Send("gamepad 0 connect Some Controller");
        Step(20);
    }
    void TearDown() override {
        LibraryUiTest::TearDown();
        Input::Reset();
    }
    static void Send(const std::string& event) { Input::Send(InputEvent::FromText(event)); }
    void Play(const std::string& event) {
        Send(event);
        Step();
    }
    static std::string Selected() {
        const Ref<SceneObject>& selected = EventSystem::Current()->Selected();
        return selected ? selected->Name() : "";
    }
    Ref<InputActionWithHelp> Add(
        const char* key, const char* text,
        InputActionWithHelp::ControllType controll = InputActionWithHelp::ControllType::Gamepad) {
        return SceneObject::Create("Action")->AddComponent<InputActionWithHelp>()->Setup(
            key, text, InputMonitor::ActiveType::Default, controll);
    }
    static std::string Hints() {
        std::string hints;
        for (const auto& hint : GamepadInformationBarManager::Instance()->Present()) hints += hint.Text + " ";
        return hints;
    }

    Ref<InputMonitor> monitor;
};

TEST_F(GamepadTest, TheScreenCountsAtOnceAndTheGamepadAfterAPause) {
    EXPECT_TRUE(monitor->IsGamePadMode());
    Play("gamepad 0 disconnect");
    EXPECT_FALSE(monitor->IsGamePadMode());
    Play("gamepad 0 connect Some Controller");
    EXPECT_TRUE(monitor->IsGamePadMode());
    Play("touch 0 down 20 20");
    EXPECT_FALSE(monitor->IsGamePadMode());
    Play("touch 0 up 20 20");
    Step();
    Play("gamepad 0 A down");
    Play("gamepad 0 A up");
    Step(20);
    EXPECT_FALSE(monitor->IsGamePadMode());  // Too early, and forgotten.
    Play("gamepad 0 A down");
    EXPECT_TRUE(monitor->IsGamePadMode());
    Play("gamepad 0 A up");

    // The keyboard stands beside touch and mouse.
    Play("key W down");
    EXPECT_FALSE(monitor->IsGamePadMode());
    Play("key W up");
    Step(20);
    // A request too many for the actions does not outweigh the next that stops them.
    Play("gamepad 0 LeftX 1");
    monitor->EnableCurrentActiveType();
    EXPECT_EQ(monitor->CurrentActiveType(), InputMonitor::ActiveType::Default);
    monitor->DisableCurrentActiveType();
    EXPECT_EQ(monitor->CurrentActiveType(), InputMonitor::ActiveType::Disable);
}

TEST_F(GamepadTest, AnActionWorksWhileItCanBeDoneAndTellsSo) {
    Ref<InputActionWithHelp> turn = Add("RotateR", "turn"), jump = Add("Jump", "jump");
    Ref<InputActionWithHelp> any = Add("Any", "go on", InputActionWithHelp::ControllType::Both);
    Send("gamepad 0 RightShoulder down");
    Send("gamepad 0 B down");
    Step();
    EXPECT_TRUE(turn->WasPressedThisFrame());
    EXPECT_FALSE(jump->WasPressedThisFrame());
    EXPECT_TRUE(any->WasPressedThisFrame(true));
    // That press was exclusive.
    EXPECT_FALSE(turn->WasPressedThisFrame());
    Step(2);
    EXPECT_EQ(Hints(), "");  // Nobody asks any more.
    Step(10);
    EXPECT_TRUE(turn->Action().IsPressed());
    jump->Action();
    Step();
    EXPECT_EQ(Hints(), "jump turn ");

    Play("touch 0 down 20 20");
    EXPECT_FALSE(turn->Action().IsPressed());
    Play("touch 0 up 20 20");
    Play("key Enter down");
    EXPECT_TRUE(any->WasPressedThisFrame());
}

TEST_F(GamepadTest, AHeldKeyRepeatsAndAHeldStickWaits) {
    Ref<InputActionWithHelp> turn = Add("RotateR", ""), move = Add("CameraTranslate", "");
    Send("gamepad 0 RightShoulder down");
    std::string beats;
    for (int frame = 0; frame < 42; frame++) {
        Step();
        if (turn->WasPressedKeyRepeat()) beats += std::to_string(frame) + " ";
    }
    EXPECT_EQ(beats, "0 30 33 36 39 ");

    Play("gamepad 0 LeftX 1");
    EXPECT_EQ(move->ReadValue2(), Vector2());
    Play("gamepad 0 LeftX 0");
    EXPECT_EQ(move->ReadValue2(), Vector2());
    Play("gamepad 0 LeftX 1");
    EXPECT_EQ(move->ReadValue2().x, 1);
}

TEST_F(GamepadTest, HintsShowTheKeysOfTheGamepadThatIsThere) {
    Read(R"(
UI:
  +Canvas:
  Bar: {use: GamepadInformationBar}
)");
    EXPECT_FALSE(Find("Bar/Item")->IsActive()) << "not even for a frame";
    Ref<InputActionWithHelp> zoom = Add("CameraZoomIn", "拡大"), jump = Add("Jump", "ジャンプ");
    auto ask = [&](int frames) {
        for (int i = 0; i < frames; i++) {
            zoom->Action();
            jump->Action();
            Step();
        }
    };
    ask(12);
    auto icons = [] {
        std::vector<Ref<Sprite>> sprites;
        for (const auto& icon : Find("Bar")->GetComponentsInChildren<GamepadIcon>())
            sprites.push_back(icon->GetSceneObject()->GetComponent<Picture>().GetSprite());
        return sprites;
    };
    auto picture = [](const char* name) { return Assets::TryLoad<Sprite>(name); };
    EXPECT_EQ(icons(), (std::vector{picture("Pad/X"), picture("Pad/RT")}));
    Send("gamepad 1 connect Sony DualSense");
    Send("gamepad 1 A down");
    ask(2);
    EXPECT_EQ(icons(), (std::vector{picture("Pad/PsSquare"), picture("Pad/R2")}));
    Step(10);
    EXPECT_EQ(icons().size(), 0u);

    std::string logged;
    Log::Listener listener([&](const Log::Entry& entry) { logged = entry.text; });
    Add("NoSuchKey", "?")->Action();
    Ref<GamepadIcon> icon =
        Instantiate(Assets::TryLoad<SceneObject>("GamepadIcon"))->TryGetComponent<GamepadIcon>();
    icon->SetIcon("NoSuchKey");
    EXPECT_EQ(logged, "Not found Gamepad icon key, NoSuchKey");
}

TEST_F(GamepadTest, OnAnUprightScreenManyHintsAreAsLargeAsFew) {
    SetScreen(360, 640);
    Read(R"(
UI:
  +Canvas:
  +CanvasScaler:
  Bar: {use: GamepadInformationBar}
)");
    std::vector<Ref<InputActionWithHelp>> actions;
    for (const char* key : {"Submit", "Cancel", "Jump", "ZoomUp", "RotateL", "RotateR", "CameraRotate",
                            "CameraZoomIn", "CameraZoomOut"})
        actions.push_back(Add(key, "Turn the car"));
    auto widthsOf = [&](std::size_t count) {
        for (int frame = 0; frame < 12; frame++) {
            for (std::size_t i = 0; i < count; i++) actions[i]->Action();
            Step();
        }
        std::vector<float> widths;
        for (const Ref<Button>& hint : Find("Bar")->GetComponentsInChildren<Button>())
            widths.push_back(hint->ScreenArea().width);
        return widths;
    };
    std::vector<float> few = widthsOf(3), many = widthsOf(actions.size());
    ASSERT_EQ(few.size(), 3u);
    EXPECT_EQ(many.size(), actions.size());
    EXPECT_GE(std::ranges::min(many), std::ranges::min(few));
}

/// Also with a slow finger, which ends the use of the gamepad.
TEST_F(GamepadTest, ATouchedHintDoesWhatItsKeyDoes) {
    Read(R"(
UI:
  +Canvas:
  Bar: {use: GamepadInformationBar}
  Turn: {rect: top-right 0 0 100 100, +TouchArea: , +Button: , Key: {rect: fill}}
)");
    Ref<InputActionWithHelp> turn =
        Find("Turn/Key")->AddComponent<InputActionWithHelp>()->Setup("RotateR", "右に回転");
    Ref<InputActionWithHelp> zoom = Add("CameraZoomIn", "拡大");  // Has no button.
    int clicks = 0;
    UISimpleButtonExt::OnClick(Find("Turn")).Subscribe(turn, [&] { clicks++; });
    for (int i = 0; i < 12; i++) {
        turn->Action();
        zoom->Action();
        Step();
    }
    std::vector<Ref<Button>> hints;
    for (const Ref<Button>& each : Find("Bar")->GetComponentsInChildren<Button>()) hints.push_back(each);
    ASSERT_EQ(hints.size(), 2u);
    auto hasRim = [](const Ref<Button>& each) {
        return each->GetTransform()->TryFindChild("Rim")->GetSceneObject()->IsActive();
    };
    EXPECT_TRUE(hasRim(hints[0]));
    EXPECT_FALSE(hasRim(hints[1]));
    Vector2 hint = hints[0]->ScreenArea().Center();
    Do(InputPlayer::Tap(hint, 30));
    EXPECT_EQ(clicks, 1);
    Step(10);
    EXPECT_FALSE(Find("Bar")->TryGetComponentInChildren<Button>());
}

TEST_F(GamepadTest, TheCursorGlidesToWhatIsSelected) {
    Read(R"(
UI:
  +Canvas:
  A: {rect: bottom-left 0 0 100 100, +Picture: , +Button: }
  B: {rect: bottom-left 500 200 100 100, +Picture: , +Button: }
  Top: {rect: top-right -10 -10 100 100, +Picture: , +Button: }
)");
    monitor->SetCursor("Pin");
    Ref<CursorToSelectable> cursor = CursorToSelectable::Instance();
    auto place = [&] { return CursorToSelectable::GetScreenCoordinatesCenter(cursor); };
    Get<Button>("A").Select();
    Step(60);
    EXPECT_NEAR(Distance(place(), {50, 50}), 0, 0.5f);
    Get<Button>("B").Select();
    Step();
    EXPECT_GT(Distance(place(), {50, 50}), 5);
    EXPECT_GT(Distance(place(), {550, 250}), 50);
    Step(60);
    EXPECT_NEAR(Distance(place(), {550, 250}), 0, 0.5f);

    Ref<SceneObject> pin = cursor->GetTransform()->Child(0)->GetSceneObject();
    EXPECT_TRUE(pin->IsActive());
    monitor->SetCursorSelectPivot({0.5f, 0});
    Get<Button>("Top").Select();
    const RectTransform& look = pin->GetComponent<RectTransform>();
    float top = 0;
    for (int i = 0; i < 120; i++) {
        Step();
        top = std::max(top, look.LocalToWorld().Point({0, look.Rect().Max().y, 0}).y);
    }
    EXPECT_LT(top, float(Device::Current().ScreenSize().height) + 0.5f) << "also when it hops";
    monitor->SetCursorSelectPivot({0.5f, 0.5f});
    Get<Button>("B").Select();
    DestroyNow(Find("Top"));
    monitor->SetDummyTarget(Find("A"));
    Step();
    EXPECT_EQ(Selected(), "");
    EXPECT_NEAR(Distance(place(), {50, 50}), 0, 0.5f);
    Find("A")->SetActive(false);
    Step(2);
    EXPECT_EQ(Selected(), "B");
    // Where nothing can be done any more, it does not stay.
    monitor->SetDummyTarget(nullptr);
    Find("A")->SetActive(true);
    Step(4);
    Get<Button>("B").SetInteractable(false);
    Step(2);
    EXPECT_EQ(Selected(), "A");
    Get<Button>("B").SetInteractable(true);
    Get<Button>("B").Select();

    // A mouse in place of the selection, for as long as the gamepad is used.
    monitor->BeginVirtualMouseMode(Find("B"), true);
    Step(2);
    EXPECT_EQ(Selected(), "");
    EXPECT_TRUE(VirtualMouse::Current()->IsOnScreen());
    EXPECT_NEAR(Distance(monitor->GetVirtualCameraPointer(), {550, 250}), 0, 0.5f);
    // Dialogs are answered as usual.
    auto dialog = monitor->RegisterDialog(true);
    auto answer = monitor->RegisterPrioritySelectable(true, Find("A"), 1);
    Step(2);
    EXPECT_EQ(Selected(), "A");
    EXPECT_FALSE(VirtualMouse::Current()->IsOnScreen());
    // It is going. What lies behind it is not chosen.
    answer->Dispose();
    Get<Button>("A").SetInteractable(false);
    Step(2);
    EXPECT_EQ(Selected(), "");
    Get<Button>("A").SetInteractable(true);
    dialog->Dispose();
    Step(2);
    EXPECT_EQ(Selected(), "");
    EXPECT_TRUE(VirtualMouse::Current()->IsOnScreen());
    Play("touch 0 down 300 20");
    EXPECT_FALSE(VirtualMouse::Current()->IsOnScreen());
    monitor->BeginVirtualMouseMode(Find("B"), true);
    EXPECT_FALSE(VirtualMouse::Current()->IsOnScreen()) << "not even for a frame";
    Step(30);
    EXPECT_FALSE(pin->IsActive());
}

/// With the first press after the screen was touched, the event system takes the first control.
TEST_F(GamepadTest, WhoTakesUpTheGamepadDoesNotLeave) {
    Read(R"(
UI:
  +Canvas:
  Back: {rect: top-left 0 0 100 100, +Picture: , +Button: , +Zelk::BackButton: }
  Shutter: {rect: right 0 0 100 100, +Picture: , +Button: }
)");
    std::string clicked;
    for (const char* name : {"Back", "Shutter"})
        UISimpleButtonExt::OnClick(Find(name)).Subscribe(Find(name), [&, name] { clicked += name; });
    for (bool hasShutter : {true, false}) {
        Find("Shutter")->SetActive(hasShutter);
        Do(InputPlayer::Tap({320, 20}, 2));
        StepSeconds(1);
        for (int press = 0; press < 3; press++) {
            Do(InputPlayer::Press(GamepadButton::A));
            StepSeconds(0.4);
        }
        EXPECT_EQ(std::exchange(clicked, ""), hasShutter ? "ShutterShutter" : "");
        EXPECT_EQ(Selected(), hasShutter ? "Shutter" : "");
    }
    Do(InputPlayer::Press(GamepadButton::B));
    EXPECT_EQ(clicked, "Back");
    // A question begins with its harmless answer, also for him.
    Find("Shutter")->SetActive(true);
    monitor->RegisterPrioritySelectable(true, Find("Back"));
    Do(InputPlayer::Tap({320, 20}, 2));
    StepSeconds(1);
    Do(InputPlayer::Press(GamepadButton::Up));
    StepSeconds(0.4);
    EXPECT_EQ(Selected(), "Back");
}

TEST_F(GamepadTest, WhatCanNoLongerBeUsedIsNotSelected) {
    Read("UI: {+Canvas: , Only: {rect: centre 0 0 100 100, +Picture: , +Button: }}");
    monitor->SetCursor("Pin");
    Get<Button>("Only").Select();
    StepSeconds(0.5);
    Ref<SceneObject> pin = CursorToSelectable::Instance()->GetTransform()->Child(0)->GetSceneObject();
    EXPECT_TRUE(pin->IsActive());
    Get<Button>("Only").SetInteractable(false);
    StepSeconds(0.5);
    EXPECT_EQ(Selected(), "");
    EXPECT_FALSE(pin->IsActive());

    Get<Button>("Only").SetInteractable(true);
    StepSeconds(0.5);
    EXPECT_EQ(Selected(), "Only");
    Play("gamepad 0 disconnect");
    EXPECT_EQ(Selected(), "");
    Play("gamepad 0 connect Some Controller");
    StepSeconds(0.5);
    EXPECT_EQ(Selected(), "Only");
}

TEST_F(GamepadTest, NeighboursAreTheNearestOnesThatLieThatWay) {
    Read(R"(
UI:
  +Canvas:
  each: {+Picture: , +Button: }
  Own: {rect: bottom-left 300 0 20 20, +NextSelectable: {upAuto: true, right: [{GObj: Steep}, {GObj: Flat}]}}
  Near: {rect: bottom-left 300 100 20 20}
  Far: {rect: bottom-left 300 200 20 20}
  Steep: {rect: bottom-left 320 90 20 20}
  Flat: {rect: bottom-left 400 200 20 20}
)");
    Get<Button>("Own").Select();
    Step(4);
    Navigation links = Get<Button>("Own").GetNavigation();
    EXPECT_EQ(links.up->GetSceneObject()->Name(), "Steep");
    EXPECT_EQ(links.right->GetSceneObject()->Name(), "Flat");
    EXPECT_FALSE(links.left);
}

/// Writes down what happens to it.
class Dragged final : public Component, public PressHandler, public DragHandler {
public:
    static const Type<Dragged> type;
    void OnPointerDown(PointerEvent& event) override { Note("down", event); }
    void OnPointerUp(PointerEvent& event) override { Note("up", event); }
    void OnDrag(PointerEvent& event) override { Note("drag", event); }
    void Note(const char* what, const PointerEvent& event) {
        heard += std::string(what) + " " + std::to_string(int(event.position.x)) + "," +
                 std::to_string(int(event.position.y)) + "; ";
    }
    std::string heard;
};
const Type<Dragged> Dragged::type{"Dragged", Component::type};

TEST_F(GamepadTest, AStickDragsWhatWasTaken) {
    Read("UI: {+Canvas: , Part: {rect: bottom-left 0 0 100 100, +Dragged: }}");
    Dragged& part = Get<Dragged>("Part");
    Ref<GamePadDragAssist> assist = GamePadDragAssist::Instance();
    Step();
    bool isCancelled = false;
    assist->StartDragParts(Find("Part"), [&](PointerEvent&) { isCancelled = true; });
    EXPECT_EQ(part.heard, "down 50,50; drag 320,80; drag 320,80; ");
    Step(2);
    part.heard.clear();
    Send("gamepad 0 LeftX -1");
    Step(60);
    EXPECT_TRUE(part.heard.ends_with("drag 0,80; ")) << part.heard;
    part.heard.clear();
    Play("gamepad 0 A down");
    EXPECT_EQ(part.heard, "up 0,80; ");
    Step(5);
    Play("gamepad 0 B down");
    EXPECT_TRUE(isCancelled);
    assist->EndDragParts();
    part.heard.clear();
    Step();
    EXPECT_EQ(part.heard, "");
}

TEST_F(GamepadTest, CamerasHearOfSticksAndTriggers) {
    Ref<SceneObject> eye = SceneObject::Create("Eye");
    Ref<GamepadLookAroundMoveCameraAssist> assist = eye->AddComponent<GamepadLookAroundMoveCameraAssist>();
    Step();
    std::string heard;
    auto note = [&](const std::string& what) { heard += what + " "; };
    assist->OnRotation().Subscribe(eye, [&](Vector2) { note("turn"); });
    assist->OnTranslation().Subscribe(eye, [&](Vector2 way) { note("go" + std::to_string(int(way.y))); });
    assist->OnZoom().Subscribe(eye, [&](float zoom) { note("zoom" + std::to_string(int(zoom))); });
    assist->OnJump().Subscribe(eye, [&] { note("jump"); });
    Step();
    EXPECT_EQ(heard, "go0 ");
    heard.clear();
    for (const char* event : {"gamepad 0 LeftY 1", "gamepad 0 RightX 1", "gamepad 0 RightTrigger 1",
                              "gamepad 0 LeftTrigger 1", "gamepad 0 X down"})
        Send(event);
    Step();
    EXPECT_EQ(heard, "turn zoom-1 zoom1 go1 jump ");
    heard.clear();
    assist->SetEnable(false);
    Step();
    EXPECT_EQ(heard, "");
}

}  // namespace
}  // namespace Zelk
