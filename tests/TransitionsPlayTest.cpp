#include <gtest/gtest.h>

#include "Player.h"
#include "app/scenes/SceneTransitionManager.h"
#include "engine/ui/events/EventSystem.h"

using namespace Engine;

namespace {

struct TransitionsPlayTest : testing::Test {
    Player player{"Transitions", {320, 180}};

    bool IsDay() const { return bool(player.TryFind("Day")); }
    void WaitForMenu() {
        player.WaitUntil("the menu is back", [this] {
            return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow() && player.Sees("All");
        });
        player.WaitSeconds(0.5);
    }
};

TEST_F(TransitionsPlayTest, EachIsPlayedByTouch) {
    player.WaitSeconds(1);
    player.Look("TransitionsMenu");
    EXPECT_FALSE(player.Sees("Return"));
    player.Tap("top/Viewport/Content/Transitions");
    player.WaitSeconds(0.5);
    player.Look("TransitionsList");
    bool isDay = IsDay();
    for (const char* name : {"PlanksTransition", "SteamTransition"}) {
        SCOPED_TRACE(name);
        player.Tap(name);
        player.WaitSeconds(0.3);
        EXPECT_TRUE(Zelk::SceneTransitionManager::Instance()->IsTransitionNow());
        player.Look(std::string("Transitions") + name);
        WaitForMenu();
        EXPECT_EQ(IsDay(), isDay = !isDay);
    }
    player.Tap("Return");
    player.WaitSeconds(0.5);
    EXPECT_TRUE(player.Sees("top/Viewport/Content/Transitions"));
    EXPECT_FALSE(player.Sees("Return"));

    // Other rows.
    EXPECT_TRUE(player.Sees("Day and night/Face/On/Icon"));
    player.Tap("top/Viewport/Content/Day and night");
    player.WaitSeconds(0.5);
    EXPECT_FALSE(player.Sees("Day and night/Face/On/Icon"));
    EXPECT_EQ(player.TextOf("SliderRow(Clone)"), "0.5 s");
    player.Drag("SliderRow(Clone)/Slider", {-60, 0});
    EXPECT_EQ(player.TextOf("SliderRow(Clone)"), "0.2 s");
    player.Tap("top/Viewport/Content/Transitions");
    player.WaitSeconds(0.5);
    player.Tap("PlanksTransition");
    WaitForMenu();
    EXPECT_EQ(IsDay(), isDay);
}

TEST_F(TransitionsPlayTest, AllArePlayedWithAGamepad) {
    player.WaitSeconds(1);
    player.Press(GamepadButton::Down);
    player.WaitSeconds(0.3);
    EXPECT_EQ(EventSystem::Current()->Selected(), player.Find("top/Viewport/Content/Transitions"));
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    EXPECT_EQ(EventSystem::Current()->Selected(), player.Find("All"));
    bool isDay = IsDay();
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.3);
    EXPECT_FALSE(player.TryFind("SimpleMenuDialog"));
    // Longer than WaitUntil has patience.
    for (int i = 0; i < 30 && !player.TryFind("SimpleMenuDialog"); i++) player.WaitSeconds(0.5);
    WaitForMenu();
    EXPECT_NE(IsDay(), isDay) << "of seven changes";
    player.Press(GamepadButton::B);
    player.WaitSeconds(0.5);
    EXPECT_TRUE(player.Sees("top/Viewport/Content/Transitions"));
}

}  // namespace
