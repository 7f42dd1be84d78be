/*
 * Checks how a GUIRect hands out strips, rows from the top and columns from the left, and keeps
 * the rest.
 */
#include "zelk/debug/GUIRect.h"

#include <gtest/gtest.h>

namespace Zelk {
namespace {

TEST(GUIRect, GivesStripsOfItselfAway) {
    const Rect whole{10, 20, 100, 50};
    GUIRect rows = whole;
    EXPECT_EQ(Rect(rows.NextV()), (Rect{10, 52, 100, 18}));
    // Half of the whole 50, not of the remaining 32.
    EXPECT_EQ(Rect(rows.NextRateV(0.5f)), (Rect{10, 27, 100, 25}));
    EXPECT_EQ(Rect(rows), (Rect{10, 20, 100, 7}));
    EXPECT_EQ(rows.RestH(), 100);

    GUIRect columns = whole;
    EXPECT_EQ(Rect(columns.NextH(30)), (Rect{10, 20, 30, 50}));
    GUIRect same = columns;
    EXPECT_EQ(Rect(GUIRect(whole).NextRateH(0.5f)), (Rect{10, 20, 50, 50}));
    // A negative width leaves that much over: 70 - 10 = 60.
    EXPECT_EQ(Rect(columns.NextH(-10)), (Rect{40, 20, 60, 50}));
    EXPECT_EQ(Rect(columns), (Rect{100, 20, 10, 50}));
    EXPECT_EQ(Rect(same.NextH(-200)), (Rect{40, 20, 1, 50})) << "never nothing";
}

}  // namespace
}  // namespace Zelk
