#include <gtest/gtest.h>

#include <set>

#include "Player.h"
#include "zelk/rendering/skies/Sky2DPass.h"
#include "zelk/rendering/skies/SunsetPass.h"

using namespace Engine;

TEST(SkiesPlayTest, TheSkyIsAsThePlayerLikes) {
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
    player.Look("FlatSky");
    player.Tap("Form");
    player.WaitSeconds(12);
    // Blue and white.
    Image simple = player.Look("SimpleSky");
    std::set<int> reds;
    for (int x = 0; x < 320; x += 4) reds.insert(simple.Pixel(x, 150).r / 16);
    EXPECT_GE(reds.size(), 3u);
    player.Tap("Form");
    player.Wait(5);
    EXPECT_TRUE(player.TryFind("RoundCamera"));
}
