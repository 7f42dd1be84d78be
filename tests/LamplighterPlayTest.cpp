#include <gtest/gtest.h>

#include "Player.h"

using namespace Engine;

namespace {

class LamplighterPlayTest : public testing::Test {
protected:
    void GoTo(const std::string& button, const std::string& scene) {
        player.Tap(button);
        player.WaitForScene(scene);
    }
    std::string Sign() { return player.TextOf("Sign"); }

    Player player{"Lamplighter"};
};

TEST_F(LamplighterPlayTest, LampsOfAllNightsAreRemembered) {
    EXPECT_EQ(Sign(), "Night 1, lamps 0 / 5");
    EXPECT_FALSE(player.Sees("Back"));
    player.Tap("Lamps/Rose");
    player.Tap("Lamps/Toys");
    player.Tap("Lamps/Green");
    player.Tap("Lamps/Green");
    player.Wait();
    EXPECT_EQ(Sign(), "Night 1, lamps 2 / 5");
    player.Look("Village");

    GoTo("Station", "LamplighterStation");
    EXPECT_TRUE(player.TryFind("Travellers/Rose"));
    EXPECT_TRUE(player.TryFind("Travellers/Toys"));
    EXPECT_FALSE(player.TryFind("Travellers/Green"));
    player.Look("Station");
    GoTo("UI/Back", "Lamplighter");
    EXPECT_EQ(Sign(), "Night 1, lamps 2 / 5");

    player.Tap("Next");
    EXPECT_EQ(Sign(), "Night 2, lamps 0 / 5");
    for (const char* lamp : {"Rose", "Bakery", "Toys", "Green", "Yellow"}) {
        EXPECT_FALSE(player.TryFind("Feast"));
        player.Tap("Lamps/" + std::string(lamp));
        EXPECT_EQ(bool(player.TryFind("Customer")), lamp != std::string("Rose"));
    }
    EXPECT_TRUE(player.TryFind("Feast/Guard"));
    player.WaitSeconds(1);
    player.Look("Feast");

    player.Tap("UI/Back");
    EXPECT_EQ(Sign(), "Night 1, lamps 2 / 5");
    EXPECT_FALSE(player.TryFind("Feast"));
    EXPECT_FALSE(player.TryFind("UI/Back"));
}

}  // namespace
