#include <gtest/gtest.h>

#include "Player.h"

using namespace Engine;

TEST(CapturesPlayTest, CardsShowWhatOtherCamerasSee) {
    Player player("Captures", {640, 360});
    player.WaitSeconds(1);
    Image before = player.Look("Captures");
    player.WaitSeconds(2);
    Image after = player.Look("CapturesLater");
    auto changes = [&](const std::string& card) {
        Vector2 middle = player.PlaceOf(card + "/Picture");
        int count = 0;
        for (int x = -60; x < 60; x += 2)
            for (int y = -20; y < 20; y += 2) {
                int column = int(middle.x) + x, row = int(middle.y) + y;
                count += before.Pixel(column, row) != after.Pixel(column, row);
            }
        return count;
    };
    EXPECT_GT(changes("Around"), 600) << "it turns";
    EXPECT_EQ(changes("Card"), 0);
    EXPECT_NE(after.Pixel(int(player.PlaceOf("Card/Picture").x), int(player.PlaceOf("Card/Picture").y)),
              Color32(0, 0, 0));
}
