#include <gtest/gtest.h>

#include "Player.h"
#include "engine/ui/controls/Button.h"

using namespace Engine;

namespace {

TEST(BillboardPlayTest, EachPosterStandsInTheWorld) {
    Player player("Billboard", {640, 360});
    player.Wait(2);
    // Each has a ground of its own colour.
    auto ground = [&](const char* name) { return player.Look(name).Pixel(212, 210); };
    std::vector<Color32> grounds;
    for (const char* poster : {"Trip", "Bread", "Moon", "Trip"}) {
        EXPECT_TRUE(player.TryFind(std::string("Paper/") + poster));
        grounds.push_back(ground(poster));
        player.Tap("Next");
        player.WaitUntil("the next one", [&] { return player.Get<Button>("Next").IsInteractable(); });
        player.Wait();
    }
    EXPECT_NE(grounds[0], grounds[1]);
    EXPECT_NE(grounds[1], grounds[2]);
    EXPECT_EQ(grounds[0], grounds[3]);
}

}  // namespace
