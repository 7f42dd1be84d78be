#include <gtest/gtest.h>

#include "Player.h"
#include "engine/base/Time.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/Input.h"
#include "engine/input/InputPlayer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/common/tutorials/TutorialButton.h"
#include "game/common/tutorials/TutorialViewSaveData.h"
#include "game/layout/LayoutMode.h"

using namespace Engine;

namespace {

/// The first time in a layout, and the second.
class TutorialPlayTest : public testing::Test {
protected:
    TutorialPlayTest() {
        TutorialButton::SetOpensByItself(true);
        Seen().SetViewed("LayoutModeEdit", true);
    }
    static TutorialViewSaveData& Seen() { return *TutorialViewSaveData::Instance(); }
    static void Open() {
        constexpr int greenValley = 3;  // In the master data.
        LayoutMode::CreateParameters(greenValley)->PushScene();
    }
    bool IsOpen() const { return bool(player.TryFind("TutorialDialog")); }
    void WaitForPage(const std::string& progress) {
        player.WaitUntil("page " + progress,
                         [&] { return IsOpen() && player.TextOf("TutorialProgress") == progress; });
        player.WaitSeconds(Input::doubleClick);
        player.Look("Tutorial" + progress.substr(0, 1));
    }
    void WaitForEnd() {
        player.WaitUntil("the end", [&] { return !IsOpen(); });
        player.WaitSeconds(0.4);
        EXPECT_EQ(Time::Scale(), 1);
    }

    TemporaryDataFolder data;
    Player player{"Option", {640, 360}};
};

TEST_F(TutorialPlayTest, OpensOnceByItselfAndThenWithItsButton) {
    Open();
    WaitForPage("1/4");
    EXPECT_EQ(Time::Scale(), 0);
    EXPECT_FALSE(player.TryFind("Panel/BackButton"));
    std::string first = player.TextOf("TutorialText");
    player.Tap("NextButton");
    WaitForPage("2/4");
    EXPECT_NE(player.TextOf("TutorialText"), first);
    player.Press(Key::Escape);
    WaitForPage("1/4");
    EXPECT_EQ(player.TextOf("NextButton"), "Next");
    // Who knows it all is in a hurry.
    Vector2 next = player.PlaceOf("NextButton");
    for (int page = 1; page < 4; page++) player.Do(InputPlayer::Tap(next, 3));
    player.Wait();
    EXPECT_EQ(player.TextOf("NextButton"), "Got it!");
    for (int tap = 0; tap < 2; tap++) player.Do(InputPlayer::Tap(next, 3));
    WaitForEnd();
    EXPECT_TRUE(player.Sees("EditButton")) << "The last tap was one too many.";

    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("TutorialButtonLayoutModeEdit"); });
    player.WaitSeconds(0.5);
    player.Tap("BackButton");
    player.WaitUntil("the view", [&] { return player.Sees("TutorialButtonLayoutMode"); });
    player.WaitSeconds(1);
    EXPECT_FALSE(IsOpen());
    Vector2 button = player.PlaceOf("TutorialButtonLayoutMode");
    player.DrawSeldom();  // Nothing covers it at once.
    player.Wait(10);
    Task<> otherFinger = InputPlayer::Tap(button, 1);
    player.Do(InputPlayer::Tap(button, 3));
    for (int i = 0; i < 5; i++) player.Do(InputPlayer::Press(Key::Escape, 1));
    WaitForEnd();
    player.Tap("TutorialButtonLayoutMode");
    WaitForPage("1/4");
    for (int page = 1; page <= 4; page++) {
        player.Tap("NextButton");
        player.WaitSeconds(0.5);
    }
    WaitForEnd();

    player.Tap("TutorialButtonLayoutMode");
    WaitForPage("1/4");
    player.Press(Key::Escape);  // There is no page before.
    WaitForEnd();
    EXPECT_TRUE(player.Sees("TutorialButtonLayoutMode"));
}

TEST_F(TutorialPlayTest, AGamepadTurnsThePages) {
    player.Press(GamepadButton::Down);
    Open();
    for (const char* page : {"1/4", "2/4", "3/4", "4/4"}) {
        WaitForPage(page);
        player.Press(GamepadButton::A);
    }
    WaitForEnd();
}

TEST_F(TutorialPlayTest, DoesNotOpenForAButtonThatHasGone) {
    Open();
    player.WaitUntil("the button", [&] { return bool(player.TryFind("TutorialButtonLayoutMode")); });
    player.Find("TutorialButtonLayoutMode")->SetActive(false);
    player.WaitForTransition();
    player.WaitSeconds(1);
    EXPECT_FALSE(IsOpen());
    EXPECT_FALSE(Seen().IsViewed("LayoutMode"));
}

}  // namespace
