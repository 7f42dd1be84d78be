#include <gmock/gmock.h>

#include "Player.h"
#include "engine/base/Log.h"
#include "engine/input/InputPlayer.h"

using namespace Engine;

namespace {

TEST(PlotsPlayTest, EachTouchShowsTheNextCurve) {
    Player player("Plots", {640, 360});
    for (const char* kind : {"NONE", "LERP", "SMOOTHSTEP", "POW", "POW32", "LOG", "STAIRS", "SMOOTH_STAIRS",
                             "CUBIC", "RAND", "NONE"}) {
        player.Wait(3);
        EXPECT_THAT(player.TextOf("Sign"), testing::EndsWith(std::string("msec : 1, ") + kind));
        EXPECT_THAT(player.TextOf("ClothSign"), testing::EndsWith("msec : 1, TEST2"));
        player.Look(std::string("Plots") + kind);
        player.Do(InputPlayer::Tap({320, 100}, 3));
    }
}

TEST(PlotsPlayTest, TwoWaysToWriteTheSameAreMeasuredSideBySide) {
    std::vector<std::string> log;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) log.push_back(entry.text);
    });
    Player player("Speeds", {640, 360});
    for (const char* kind :
         {"NONE", "HALF_VS_FLOAT", "F3_VS_F4", "MAT_SMOOTHSTEP_vs_4", "SMOOTHSTEP_vs_O", "SMOOTHSTEPx4",
          "SMOOTHSTEPx3", "SMOOTHSTEPx2", "MAT_SMOOTHSTEP", "POW", "DIV_vs_MUL", "SIN", "STEP_vs_SMOOTHSTEP",
          "ADD_vs_MUL", "LERP", "STEP_vs_LERP", "PLOT", "NONE"}) {
        player.Wait(2);
        EXPECT_THAT(player.TextOf("First"), testing::EndsWith(std::string("msec : 1, ") + kind));
        EXPECT_THAT(player.TextOf("Second"), testing::EndsWith(std::string("msec : 2, ") + kind));
        player.Look(std::string("Speeds") + kind);
        player.Do(InputPlayer::Tap({320, 100}, 1));
    }
    EXPECT_THAT(log, testing::IsEmpty());  // Every shader is in order.
}

}  // namespace
