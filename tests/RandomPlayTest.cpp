/*
 * Plays the game at random until the time is up or something fails, measuring objects and memory
 * in the settings before the first round and after each unfailed one. Every measurement starts and
 * ends at home, since the settings are entered from there.
 */
#include "RandomPlayer.h"
#include "engine/base/tests/Allocations.h"
#include "game/common/tutorials/TutorialButton.h"
#include "zelk/core/numbers/RandExt.h"

using namespace Engine;
namespace RandExt = Zelk::RandExt;

namespace {

class RandomPlayTest : public RandomPlayer {
protected:
    /// The settings need as much each time, wherever he was before.
    void CheckWhatIsInUse() {
        // An earlier ResizeWindow may have left another size, which would make the counts
        // incomparable.
        Device::Current().SetResolution(usual, false);
        player.Wait(5);
        WaitForScreen();
        player.Tap("GotoOptionButton");
        player.WaitUntil("the settings", [] { return Where() == "Option" && !IsChanging(); });
        player.WaitSeconds(1);
        EXPECT_EQ(Time::Scale(), 1);
        int objects = CountObjects();
        double megabytes = double(Allocations::InUse()) / 1e6;
        Tell(std::to_string(objects) + " objects, " + std::to_string(int(megabytes)) + " MB");
        // Zero means not measured yet, so the first visit sets the baseline: after 10000 objects,
        // a later 12000 fails.
        if (!firstObjects) {
            firstObjects = objects;
            firstMegabytes = megabytes;
        }
        EXPECT_LT(objects, firstObjects + 2000);
        EXPECT_LT(megabytes, firstMegabytes + 150);
        GoHome();
    }

    int firstObjects = 0;
    double firstMegabytes = 0;
};

TEST_F(RandomPlayTest, NeitherFailsNorGrowsNorGetsStuck) {
    TutorialButton::SetOpensByItself(true);
    CheckWhatIsInUse();
    while (GoesOn()) {
        patience = RandExt::NextFloat(random);
        for (int i = Number(10, 150); i > 0 && !HasFailure(); i--) DoSomething();
        if (!HasFailure()) GoHome();
        if (!HasFailure()) CheckWhatIsInUse();
    }
}

}  // namespace
