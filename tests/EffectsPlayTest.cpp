#include <gtest/gtest.h>

#include "Player.h"

using namespace Engine;

namespace {

/// How many pixels look different, of each hundred, in the upper part of the screen.
int ShareOfChange(const Image& a, const Image& b) {
    int count = 0, all = 0;
    for (int y = 60; y < a.Height(); y += 3)
        for (int x = 0; x < a.Width(); x += 3) {
            Color32 from = a.Pixel(x, y), to = b.Pixel(x, y);
            count += std::abs(from.r - to.r) + std::abs(from.g - to.g) + std::abs(from.b - to.b) > 24;
            all++;
        }
    return 100 * count / all;
}

TEST(EffectsPlayTest, EachEffectCanBeSeenWhileItIsSwitchedOn) {
    Player player("Effects", {480, 270});
    player.Wait(10);
    for (const char* name :
         {"Shadow", "Ink", "Wave", "Confetti", "Sparkles", "Pieces", "Outlines", "Lens", "Frame"}) {
        SCOPED_TRACE(name);
        std::string key = std::string("Switches/") + name;
        player.Tap(key);
        player.Wait(35);
        Image on = player.Look(name);
        player.Tap(key);
        player.Wait(35);
        Image off = player.Look(std::string(name) + "Off");
        EXPECT_GE(ShareOfChange(on, off), 1);
    }
}

}  // namespace
