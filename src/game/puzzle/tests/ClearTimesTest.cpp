/*
 * Checks how clear times are turned into text and that the save data keeps the shortest one for
 * each puzzle.
 */
#include "game/puzzle/PuzzleClearTimeSaveData.h"
#include "game/puzzle/tests/KitTest.h"

namespace {

using Times = PuzzleClearTimeSaveData;

class ClearTimesTest : public KitTest {};

TEST_F(ClearTimesTest, AreToldInWholeSeconds) {
    struct Case {
        double seconds;
        const char* text;
    };
    // Fractions are cut off, not rounded: 59.9 gives 59. 3725 is 1 hour, 2 minutes and 5 seconds.
    // From 100 hours on the text stays at its highest value, and 0 means no time yet.
    for (Case each : {Case{59.9, "00:00:59"},
                      {3725, "01:02:05"},
                      {99 * 3600 + 1, "99:00:01"},
                      {100 * 3600, "99:59:59"},
                      {1e30, "99:59:59"},
                      {0, "--:--:--"}})
        EXPECT_EQ(Times::ToText(Times::FromSeconds(each.seconds)), each.text);
}

TEST_F(ClearTimesTest, TheBestOneIsKept) {
    Times& times = *Times::Instance();
    auto finish = [&](int id, double seconds) {
        times.UpdateTime(id, Times::FromSeconds(seconds));
        return Times::ToText(times.GetTime(id));
    };
    EXPECT_EQ(finish(1, 75), "00:01:15");
    EXPECT_EQ(finish(1, 80), "00:01:15");
    EXPECT_EQ(finish(1, 70), "00:01:10");
    // A puzzle of an older game.
    EXPECT_EQ(finish(4711, 30), "00:00:30");
    // The time is stored although the id is unknown. The error has to be cleared, or the fixture
    // fails the test.
    EXPECT_EQ(errors, std::vector<std::string>{"There is no puzzle 4711, but it was finished."});
    errors.clear();
    EXPECT_EQ(finish(2, 30), "00:00:30");
}

}  // namespace
