#include <gtest/gtest.h>

#include "Player.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/dialogs/MirokDialogManager.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/dialogs/DialogLayers.h"

using namespace Engine;
using Zelk::InputMonitor;

namespace {

/// On the sample scene, where each button opens another dialog and a sign shows the answer.
class DialogsPlayTest : public testing::Test {
protected:
    static bool IsAnyOpen() {
        return MirokDialogsLayer::Instance()->IsCover().Get() ||
               Zelk::OverlayDialogLayer::Instance()->IsCover().Get();
    }
    void WaitFor(const std::string& thing) {
        player.WaitUntil(thing, [&] { return player.Sees(thing); });
        player.WaitSeconds(Input::doubleClick);  // It may have come up below the finger.
    }
    void ExpectNothingIsLeft() {
        player.WaitUntil("all dialogs are gone", [] { return !IsAnyOpen(); });
        player.Wait(2);
        EXPECT_EQ(Time::Scale(), 1);
        EXPECT_FALSE(Zelk::ScreenCover::Instance()->IsCover().Get());
        EXPECT_EQ(InputMonitor::Instance()->CurrentActiveTypeRaw(), InputMonitor::ActiveType::Default);
        EXPECT_FALSE(player.TryFind("Dialog"));
        EXPECT_TRUE(player.Sees("Keys/Question"));
    }
    static std::string Selected() {
        const Ref<SceneObject>& object = EventSystem::Current()->Selected();
        return object ? object->Name() : "";
    }
    std::string Answer() {
        ExpectNothingIsLeft();
        return player.TextOf("Sign/Text");
    }

    Player player{"Dialogs", {640, 360}};
};

TEST_F(DialogsPlayTest, EachDialogAnswersToTheFinger) {
    struct Case {
        const char* key;
        const char* answerWith;
        const char* answer;
    };
    for (const Case& each : {Case{"Keys/Message", "OKButton", "Read"},
                             {"Keys/Question", "OKButton", "It is put away"},
                             {"Keys/Question", "CancelButton", "It stays as it is"},
                             {"Keys/Sort", "CancelButton", "As before"},
                             {"Keys/Comment", "CancelButton", "No comment"},
                             {"Keys/Name", "CancelButton", "No name"},
                             {"Photo", "ThumbnailExpandView", "The photo was seen"},
                             {"Keys/Licence", "FullTextDialog", "All was read"}}) {
        SCOPED_TRACE(each.key);
        player.Tap(each.key);
        WaitFor(each.answerWith);
        EXPECT_EQ(Time::Scale(), 0);
        player.Look(std::string(each.key).substr(std::string(each.key).find('/') + 1));
        player.Tap(each.answerWith);
        EXPECT_EQ(Answer(), each.answer);
    }
}

TEST_F(DialogsPlayTest, EachDialogAnswersToTheGamepad) {
    struct Case {
        const char* key;
        const char* selected;
        const char* answer;
    };
    for (const Case& each : {Case{"Sort", "Item(Clone)", "By name"},
                             {"Comment", "TextArea", "No comment"},
                             {"Photo", "ThumbnailExpandView", "The photo was seen"},
                             {"Licence", "FullTextDialog", "All was read"}}) {
        SCOPED_TRACE(each.key);
        player.WaitSeconds(Input::doubleClick);
        player.Get<Button>(each.key).Select();
        player.Press(GamepadButton::A);
        WaitFor(each.selected);
        EXPECT_EQ(Selected(), each.selected);
        EXPECT_TRUE(player.TryFind("Cursor/Pin"));
        player.Look("Gamepad" + std::string(each.key));
        player.Press(each.selected == std::string("TextArea") ? GamepadButton::B : GamepadButton::A);
        EXPECT_EQ(Answer(), each.answer);
        EXPECT_EQ(Selected(), each.key);
    }
}

TEST_F(DialogsPlayTest, TheGamepadIsBackWhereItWas) {
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    player.Wait(5);
    EXPECT_EQ(Selected(), "Message");
    player.Press(GamepadButton::A);
    WaitFor("OKButton");
    EXPECT_EQ(Selected(), "OKButton");
    player.Press(GamepadButton::A);
    EXPECT_EQ(Answer(), "Read");
    EXPECT_EQ(Selected(), "Message");

    player.Press(GamepadButton::Right);
    EXPECT_EQ(Selected(), "Question");
    player.Press(GamepadButton::A);
    WaitFor("OKButton");
    EXPECT_EQ(Selected(), "CancelButton");
    player.Press(GamepadButton::Right);
    EXPECT_EQ(Selected(), "OKButton");
    player.Press(GamepadButton::B);
    EXPECT_EQ(Answer(), "It stays as it is");
    EXPECT_EQ(Selected(), "Question");

    // A finger needs no selection, and finds none.
    player.Tap("Keys/Message");
    WaitFor("OKButton");
    EXPECT_EQ(Selected(), "");
    player.Press(GamepadButton::Down);
    EXPECT_EQ(Selected(), "OKButton");
}

TEST_F(DialogsPlayTest, TheGamepadKeepsToTheTopmostDialog) {
    player.Get<Button>("Keys/Stack").Select();
    player.Press(GamepadButton::A);
    WaitFor("Buttons/OkButton");
    player.Press(GamepadButton::Right);
    player.Press(GamepadButton::A);
    // Of the two that open now, the lower one comes last.
    WaitFor("SystemDialog/Panel/Buttons/OKButton");
    player.WaitUntil("both", [&] { return bool(player.TryFind("MessageDialog")); });
    player.WaitSeconds(0.3);
    EXPECT_EQ(Selected(), "OKButton");
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    EXPECT_FALSE(player.TryFind("SystemDialog"));
    EXPECT_EQ(Selected(), "OkButton");
    player.Press(GamepadButton::A);
    EXPECT_EQ(Answer(), "Both are closed");
    EXPECT_EQ(Selected(), "Stack");
}

TEST_F(DialogsPlayTest, TheFirstAnswerCounts) {
    player.Tap("Keys/Question");
    WaitFor("OKButton");
    player.Tap("OKButton");
    player.Press(Key::Escape);  // While it goes away.
    EXPECT_EQ(Answer(), "It is put away");
}

TEST_F(DialogsPlayTest, LongTextsCanBeReadToTheEnd) {
    std::string text;
    for (int i = 1; i <= 30; i++) text += std::to_string(i) + ". The trains of this town run on rails.\n";
    text.pop_back();
    struct Case {
        const char* text;
        Function<Task<>()> show;
    };
    auto below = Zelk::OverlayDialogLayer::Instance();
    for (const Case& each : {Case{"SystemDialog/Panel/View/InformationText",
                                  [&] { return MirokDialogManager::ShowMessageDialog(text); }},
                             {"MessageDialog/View/Message", [&] { return below->ShowMessageOKDialog(text); }},
                             {"FullTextDialog/View/Text", [&] { return below->ShowFullTextDialog(text); }}}) {
        SCOPED_TRACE(each.text);
        Task<> reading = each.show();
        player.WaitUntil("the dialog", [&] { return bool(player.TryFind(each.text)); });
        player.WaitSeconds(1);
        Rect view = player.Get<ScrollView>("View").ScreenArea();
        auto area = [&] { return player.Get<Text>(each.text).ScreenArea(); };
        EXPECT_NEAR(area().Max().y, view.Max().y, 0.5f);
        player.Look("Long" + player.Find(each.text)->Name());
        player.Drag("View", {0, view.height / 3});
        player.WaitSeconds(0.5);
        EXPECT_GT(area().Max().y, view.Max().y + view.height / 4);
        player.Do(InputPlayer::MoveRightStick({0, -1}, 70));
        EXPECT_NEAR(area().y, view.y, 0.5f);
        player.Look("End" + player.Find(each.text)->Name());
        player.Press(GamepadButton::B);
        player.WaitUntil("the end", [&] { return reading.IsDone(); });
    }
}

TEST_F(DialogsPlayTest, BackClosesTheTopmostThingAndOnlyThat) {
    player.Tap("Keys/Stack");
    WaitFor("Buttons/OkButton");
    player.Tap("Buttons/OkButton");
    // The system's dialog lies above the one of the screen.
    WaitFor("OKButton");
    player.WaitUntil("both",
                     [&] { return player.TryFind("MessageDialog") && player.TryFind("SystemDialog"); });
    player.WaitSeconds(0.3);
    player.Look("Stack");
    player.Press(Key::Escape);
    player.WaitSeconds(0.5);
    EXPECT_FALSE(player.TryFind("SystemDialog"));
    EXPECT_TRUE(player.Sees("MessageDialog"));
    // A slide from the edge is the same.
    player.Do(InputPlayer::Drag({2, 100}, {400, 100}, 20));
    EXPECT_EQ(Answer(), "Both are closed");

    // While a text is written, the key ends only that.
    player.Tap("Keys/Name");
    WaitFor("TextArea");
    player.Tap("TextArea");
    player.Type("Aka<b>");
    player.Press(Key::Escape);
    player.WaitSeconds(0.5);
    EXPECT_TRUE(player.Sees("TextArea"));
    player.Tap("OKButton");
    EXPECT_EQ(Answer(), "Akab");
}

TEST_F(DialogsPlayTest, AForcedNameIsNotEmpty) {
    MirokDialogManager::Written name;
    bool isOver = false;
    auto ask = [&]() -> Task<> {
        name = co_await MirokDialogManager::ShowInputNameDialog("", true);
        isOver = true;
    };
    Task<> asking = ask();
    WaitFor("TextArea");
    player.Press(Key::Escape);
    player.WaitSeconds(0.5);
    player.Tap("OKButton");
    WaitFor("SystemDialog");
    player.Look("Forced");
    player.Press(Key::Escape);
    player.WaitSeconds(0.5);
    EXPECT_FALSE(isOver);
    player.Tap("TextArea");
    player.Type("Aka");
    player.Press(Key::Escape);
    player.Tap("OKButton");
    ExpectNothingIsLeft();
    EXPECT_EQ(name, "Aka");
}

TEST_F(DialogsPlayTest, NothingIsLeftWheneverADialogEnds) {
    // It is loaded within a frame or two, and takes 0.2 s each to come and to go.
    enum class End { Cancel, Close, CloseAndCancel, Destroy, Back };
    for (End end : {End::Cancel, End::Close, End::CloseAndCancel, End::Destroy, End::Back})
        for (int frame = 0; frame < 20; frame += frame < 6 ? 1 : 4) {
            SCOPED_TRACE(std::to_string(int(end)) + " in frame " + std::to_string(frame));
            if (end == End::Back) player.WaitSeconds(Input::doubleClick);
            CancellationSource cancelling;
            bool isOver = false;
            auto ask = [&]() -> Task<> {
                bool answer = co_await MirokDialogManager::ShowMessageDialogOKCancel("?");
                EXPECT_FALSE(answer);
                isOver = true;
            };
            StartTaskEndingWith(cancelling.Token(), ask);
            player.Wait(frame);
            Ref<SceneObject> dialog = player.TryFind("SystemDialog");
            if (end == End::Cancel) cancelling.Cancel();
            if (end == End::Destroy) DestroyNow(dialog);
            if (end == End::Close || end == End::CloseAndCancel) Zelk::DialogLayer::Close(dialog);
            if (end == End::Back) player.Press(Key::Escape);
            player.Wait(frame / 2);
            // Too early, there was nothing to close.
            if (end == End::CloseAndCancel || !dialog) cancelling.Cancel();
            ExpectNothingIsLeft();
            EXPECT_TRUE(isOver || cancelling.IsCancelled());
        }
}

TEST_F(DialogsPlayTest, ADialogThatCannotBeShownFailsAndLeavesNothing) {
    struct Case {
        const char* name;
        bool isThere;
    };
    for (Case each : {Case{"NoSuchDialog", false}, {"Marks/Saving", true}}) {
        SCOPED_TRACE(each.name);
        bool hasFailed = false, wasLogged = false;
        Log::Listener log(
            [&](const Log::Entry& entry) { wasLogged |= entry.level != Log::Level::Information; });
        auto ask = [&]() -> Task<> {
            try {
                co_await MirokDialogsLayer::Instance()->ShowFromResources(each.name, [](const auto& dialog) {
                    Zelk::DialogLayer::Close(dialog);
                    throw InvalidOperationError("The set-up fails.");
                });
            } catch (const Error&) {
                hasFailed = true;
            }
        };
        Task<> asking = ask();
        player.WaitUntil("the end", [&] { return asking.IsDone(); });
        EXPECT_EQ(hasFailed, !each.isThere);
        EXPECT_EQ(wasLogged, each.isThere);
        ExpectNothingIsLeft();
    }
}

TEST_F(DialogsPlayTest, AHintLeavesTwoThingsBright) {
    player.WaitSeconds(1);
    // Beside the letters.
    auto isBright = [&](const std::string& name) {
        Vector2 place = player.PlaceOf(name) - Vector2{50, 0};
        return player.Look("Hint").Pixel(int(place.x), int(place.y)).g > 170;
    };
    player.Tap("Keys/Hint");
    player.WaitSeconds(0.8);
    EXPECT_TRUE(isBright("Keys/Message"));
    EXPECT_FALSE(isBright("Keys/Question"));
    player.WaitSeconds(1.4);
    EXPECT_FALSE(isBright("Keys/Message"));
    EXPECT_TRUE(isBright("Show/Sign"));
    player.WaitSeconds(2);
    EXPECT_TRUE(isBright("Keys/Question"));
}

}  // namespace
