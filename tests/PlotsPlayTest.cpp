#include <gmock/gmock.h>

#include "Player.h"
#include "engine/input/InputPlayer.h"

using namespace Engine;

namespace {

TEST(PlotsPlayTest, EachTouchShowsTheNextCurve) {
    Player player("Plots", {640, 360});
    for (const char* kind : {"NONE", "LERP", "SMOOTHSTEP", "POW", "POW32", "LOG", "STAIRS", "SMOOTH_STAIRS",
                             "CUBIC", "RAND", "NONE"}) {
        player.Wait(3);
        EXPECT_THAT(player.TextOf("Sign"), testing::EndsWith(std::string("msec : 1, ") + kind));
        player.Look(std::string("Plots") + kind);
        player.Do(InputPlayer::Tap({320, 100}, 3));
    }
}

}  // namespace
