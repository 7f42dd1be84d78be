#include <gtest/gtest.h>

#include "Player.h"
#include "engine/scene/Transform.h"
#include "engine/ui/controls/ScrollView.h"

using namespace Engine;

namespace {

TEST(TicketOfficePlayTest, TicketsAreSoldAndGivenBack) {
    Player player("TicketOffice", {640, 360});
    player.Wait(80);
    EXPECT_TRUE(player.TryFind("Arrow"));
    EXPECT_TRUE(player.Sees("NothingItem"));
    EXPECT_TRUE(player.TryFind("Guard/Images/Default"));
    player.Look("TicketsNone");

    // More than the list can show at once.
    for (const char* kind : {"Train", "Balloon", "Star", "Bird", "Train", "Star", "Star"}) {
        player.Tap(std::string("Kinds/") + kind);
        player.Wait(3);
    }
    player.Tap("Heart");
    player.Wait(40);
    EXPECT_FALSE(player.TryFind("Arrow"));
    EXPECT_FALSE(player.TryFind("NothingItem"));
    EXPECT_TRUE(player.TryFind("Guard/Images/Glad"));
    EXPECT_TRUE(player.TryFind("Stars/E/On"));
    player.Look("TicketsSeven");
    player.Drag("Tickets", {-300, 0}, 10);
    player.Wait(60);
    player.Look("TicketsDragged");
    player.Drag("Tickets", {300, 0}, 10);
    player.Wait(60);

    for (int count = 7; count > 0; count--) {
        EXPECT_EQ(player.Find("Content")->GetTransform()->ChildCount(), 1 + count);
        player.Tap("Item(Clone)");
        player.Wait(40);
    }
    player.Wait(20);
    EXPECT_TRUE(player.TryFind("Arrow"));
    EXPECT_TRUE(player.Sees("NothingItem"));
    EXPECT_FALSE(player.TryFind("Stars/A/On"));
}

TEST(TicketOfficePlayTest, TheNewsGoWithTheNewTicketAndComeBackWithTheTimetable) {
    Player player("TicketOffice", {640, 360});
    player.Wait(80);
    EXPECT_TRUE(player.TryFind("Star/New"));
    player.Tap("Kinds/Train");
    player.Wait(40);
    EXPECT_TRUE(player.TryFind("Star/New"));
    player.Tap("Kinds/Star");
    player.Wait(40);
    EXPECT_FALSE(player.TryFind("Star/New"));
    player.Tap("Unfold");
    player.Wait(40);
    EXPECT_TRUE(player.TryFind("Star/New"));
}

TEST(TicketOfficePlayTest, TheTimetableUnfoldsAndScrolls) {
    Player player("TicketOffice", {640, 360});
    player.Wait(80);
    EXPECT_FALSE(player.TryFind("Departures"));
    player.Tap("Unfold");
    player.Wait(40);
    player.Look("TicketsTimetable");
    auto& departures = player.Get<ScrollView>("Departures");
    EXPECT_EQ(departures.NormalizedPosition().y, 1);
    player.Tap("Sheet/Down");
    float below = departures.NormalizedPosition().y;
    EXPECT_LT(below, 0.9f);
    player.Tap("Sheet/Up");
    EXPECT_GT(departures.NormalizedPosition().y, below);
    player.Tap("FoldUp");
    player.Wait(40);
    EXPECT_FALSE(player.TryFind("Departures"));
    EXPECT_TRUE(player.Sees("Unfold"));
}

}  // namespace
