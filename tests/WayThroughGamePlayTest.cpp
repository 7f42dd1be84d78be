/*
 * Plays from the title to the home scene, then through four of its buttons and back again, keeping
 * a picture of each stop. After each tap the test waits until the scene manager names the expected
 * scene and no transition runs, so the next tap meets a scene that has arrived.
 */
#include <gtest/gtest.h>

#include "Player.h"
#include "app/scenes/SceneTransitionManager.h"

using namespace Engine;
using Zelk::SceneTransitionManager;

namespace {

class WayThroughGamePlayTest : public testing::Test {
protected:
    static SceneTransitionManager& Manager() { return *SceneTransitionManager::Instance(); }
    /// The list of scenes ends with the one that the player is in.
    void WaitFor(const std::string& scene) {
        player.WaitUntil(scene, [&] {
            return Manager().GetCurrentSceneInfo()->sceneName.ends_with(scene) &&
                   !Manager().IsTransitionNow();
        });
    }

    Player player{"Title", {480, 270}};
};

TEST_F(WayThroughGamePlayTest, EveryWayLeadsOnAndBack) {
    player.WaitUntil("the title", [&] { return player.Sees("StartButton"); });
    player.WaitSeconds(1.5);  // It comes up from below.
    player.Look("title");
    player.Tap("StartButton");
    WaitFor("Home");
    player.Look("home");

    struct Way {
        const char* button;
        const char* scene;
    };
    for (Way way : {Way{"GotoPuzzleButton", "SelectPuzzle"}, Way{"GotoGallaryButton", "Gallary"},
                    Way{"GotoOptionButton", "Option"}, Way{"GotoLayoutButton", "SelectLayout"}}) {
        SCOPED_TRACE(way.scene);
        player.Tap(way.button);
        WaitFor(way.scene);
        player.Look(way.scene);
        // The scene is a plain character pointer, so one side is made a string to compare the text
        // and not the addresses.
        if (way.scene == std::string("SelectLayout")) {
            player.Tap("Content/Layout06_pA");
            WaitFor("Layout06_pA");
            player.Look("layout");
            player.Tap("BackButton");
            WaitFor("SelectLayout");
        }
        player.Tap("BackButton");
        WaitFor("Home");
    }
    // Stricter than WaitFor, which accepts a longer list ending in Home: nothing of the visited
    // scenes may remain in it.
    EXPECT_EQ(Manager().GetCurrentSceneInfo()->sceneName, "Home");
}

}  // namespace
