#include <gtest/gtest.h>

#include "Player.h"
#include "zelk/rendering/skies/Sky2DPass.h"
#include "zelk/rendering/skies/SunsetPass.h"

using namespace Engine;

TEST(SkiesPlayTest, TheSkyIsRoundOrFlatAsThePlayerLikes) {
    Player player("Skies", {320, 180});
    player.Wait(5);
    EXPECT_TRUE(player.TryFind("RoundCamera"));
    EXPECT_FALSE(player.TryFind("FlatCamera"));
    player.Tap("Form");
    player.Wait(5);
    EXPECT_FALSE(player.TryFind("RoundCamera"));
    float before = player.Get<Zelk::Sky2DPass>("FlatCamera").sunPosition.y;
    player.WaitSeconds(0.5);
    EXPECT_GT(player.Get<Zelk::Sky2DPass>("FlatCamera").sunPosition.y, before) << "the day goes on";
}
