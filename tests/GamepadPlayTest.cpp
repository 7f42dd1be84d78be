#include <gtest/gtest.h>

#include "Player.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/gamepad/InputMonitor.h"

using namespace Engine;

namespace {

/// Through the game with a gamepad alone.
class GamepadPlayTest : public testing::Test {
protected:
    void WaitFor(const std::string& scene) {
        player.WaitForScene(scene);
        player.WaitSeconds(1);  // Something is selected, and the cursor glides there.
        EXPECT_TRUE(EventSystem::Current()->Selected());
        EXPECT_TRUE(player.TryFind("Cursor/Pin"));
        EXPECT_TRUE(player.TryFind("GamepadIcon"));
        player.Look("Gamepad" + scene);
    }

    /// Moves the selection there, as somebody who looks at the screen, and presses it.
    void Press(const std::string& name) {
        for (int step = 0; step < 12; step++) {
            Ref<SceneObject> selected = EventSystem::Current()->Selected();
            ASSERT_TRUE(selected) << "on the way to " << name;
            if (selected == player.Find(name)) return player.Press(GamepadButton::A);
            Vector2 way = player.PlaceOf(name) - Place(*selected);
            bool isSideways = std::abs(way.x) > std::abs(way.y);
            GamepadButton across = way.x > 0 ? GamepadButton::Right : GamepadButton::Left;
            GamepadButton along = way.y > 0 ? GamepadButton::Up : GamepadButton::Down;
            player.Press(isSideways ? across : along);
            if (EventSystem::Current()->Selected() == selected) player.Press(isSideways ? along : across);
        }
        ADD_FAILURE() << "The gamepad does not lead to " << name << ", but to "
                      << EventSystem::Current()->Selected()->Name();
    }
    Vector2 Place(const SceneObject& object) const { return player.PlaceOf(object.Name()); }

    Player player{"Title", {640, 360}};
};

TEST_F(GamepadPlayTest, LeadsIntoALayoutAndFingersLeadBack) {
    player.WaitUntil("the title", [&] { return player.Sees("StartButton"); });
    player.WaitSeconds(1);
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    WaitFor("Title");
    Press("StartButton");
    WaitFor("Home");
    Press("GotoLayoutButton");
    WaitFor("SelectLayout");
    Press("Content/Layout06_pA");
    WaitFor("Layout06_pA");
    Press("BackButton");
    WaitFor("SelectLayout");
    EXPECT_TRUE(Zelk::InputMonitor::Instance()->IsGamePadMode());

    Input::Send(InputEvent::FromText("gamepad 0 disconnect"));
    player.Wait(5);
    player.Tap("BackButton");
    player.WaitForScene("Home");
    player.WaitSeconds(0.5);
    EXPECT_FALSE(Zelk::InputMonitor::Instance()->IsGamePadMode());
    EXPECT_FALSE(player.TryFind("Cursor/Pin"));
    EXPECT_FALSE(player.TryFind("GamepadIcon"));
    player.Look("GamepadUnplugged");
}

TEST_F(GamepadPlayTest, TheFirstPressOfAKeyDoesNotMeanBack) {
    Zelk::SceneTransitionManager::Instance()->ReplaceScene("SelectLayout");
    player.WaitForScene("SelectLayout");
    player.WaitSeconds(1);
    for (int i = 0; i < 2; i++) player.Press(Key::Enter);
    player.WaitForScene("Layout06_pA");
}

}  // namespace
