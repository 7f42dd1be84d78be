#include <gtest/gtest.h>

#include "Player.h"
#include "engine/input/InputPlayer.h"

using namespace Engine;

namespace {

TEST(MarblingPlayTest, TheFingerLeavesInk) {
    Player player("Marbling", {640, 360});
    player.Wait(5);
    Image before = player.Look("MarblingBefore");
    std::string steps = "touch 0 down 200 180\nwait 1\n";
    for (int i = 0; i <= 30; i++)
        steps += "touch 0 move " + std::to_string(200 + 8 * i) + " " +
                 std::to_string(180 + int(60 * std::sin(float(i) / 4))) + "\nwait 1\n";
    player.Do(InputPlayer::Play(steps + "touch 0 up 440 180\nwait 1\n"));
    Image after = player.Look("MarblingAfter");
    player.WaitSeconds(0.5);
    player.Look("MarblingLater");
    int painted = 0;
    for (int x = 0; x < 640; x += 8)
        for (int y = 0; y < 360; y += 8) painted += after.Pixel(x, y).r > before.Pixel(x, y).r + 60;
    EXPECT_GT(painted, 200);
}

}  // namespace
