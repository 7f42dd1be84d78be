#include <gtest/gtest.h>

#include "Player.h"
#include "engine/scene/Transform.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/display/BlackScreen.h"
#include "zelk/app/scenes/SceneTransitionManager.h"

using namespace Engine;

namespace {

struct TransitionsPlayTest : testing::Test {
    Player player{"Transitions", {320, 180}};

    bool IsDay() const { return bool(player.TryFind("Day")); }
    std::vector<std::string> Names() const {
        std::vector<std::string> names;
        for (const Transform* row : player.Find("transitions/Viewport/Content")->GetTransform()->Children())
            if (row->GetSceneObject()->Name() != "All") names.push_back(row->GetSceneObject()->Name());
        EXPECT_EQ(names.size(), 7u);
        return names;
    }
    void WaitForMenu() {
        player.WaitUntil("the menu is back", [this] {
            return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow() &&
                   player.TryFind("SimpleMenuDialog");
        });
        player.WaitSeconds(0.5);
    }
};

TEST_F(TransitionsPlayTest, TheSceneComesOutOfTheDark) {
    EXPECT_TRUE(Zelk::BlackScreen::Instance()->IsBlack());
    player.WaitSeconds(1.2);
    EXPECT_FALSE(Zelk::BlackScreen::Instance()->IsBlack());
    player.WaitSeconds(2);
    EXPECT_EQ(player.TextOf("Visitors"), "Visitor number 1000");
}

TEST_F(TransitionsPlayTest, EachIsPlayedByTouch) {
    player.WaitSeconds(1);
    player.Look("TransitionsMenu");
    EXPECT_FALSE(player.Sees("Return"));
    player.Tap("top/Viewport/Content/Transitions");
    player.WaitSeconds(0.5);
    player.Look("TransitionsList");
    bool isDay = IsDay();
    for (const std::string& name : Names()) {
        SCOPED_TRACE(name);
        for (int i = 0; i < 20 && !player.Sees(name); i++) player.Drag("transitions/Viewport", {0, 20}, 5);
        player.Tap(name);
        player.WaitSeconds(0.3);
        EXPECT_TRUE(Zelk::SceneTransitionManager::Instance()->IsTransitionNow());
        player.Look("Transitions" + name);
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

TEST_F(TransitionsPlayTest, EachIsPlayedWithAGamepad) {
    player.WaitSeconds(1);
    player.Press(GamepadButton::Down);
    player.WaitSeconds(0.3);
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    bool isDay = IsDay();
    for (const std::string& name : Names()) {
        SCOPED_TRACE(name);
        player.Press(GamepadButton::Down);
        player.WaitSeconds(0.2);
        ASSERT_EQ(EventSystem::Current()->Selected(), player.Find(name));
        EXPECT_TRUE(player.Sees(name));
        player.Press(GamepadButton::A);
        player.WaitSeconds(0.3);
        EXPECT_TRUE(Zelk::SceneTransitionManager::Instance()->IsTransitionNow());
        WaitForMenu();
        EXPECT_EQ(IsDay(), isDay = !isDay);
    }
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
    player.Press(GamepadButton::B);  // Once too often: this menu stays.
    player.WaitSeconds(0.5);
    EXPECT_TRUE(player.Sees("top/Viewport/Content/Transitions"));
}

}  // namespace
