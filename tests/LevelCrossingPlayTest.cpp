#include <gtest/gtest.h>

#include <cmath>

#include "Player.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Transform.h"
#include "game/railway/TrainCoach.h"

using namespace Engine;

namespace {

/// Within 4 metres of the middle of the road, or of the tracks.
bool IsOnCrossing(const Transform& car, float length) {
    Vector3 middle = car.Position() + car.Forward() * (length / 2);
    return std::abs(middle.x - 30) < 4 + length / 2 && std::abs(middle.z + 30) < 4;
}

bool IsCarOnCrossing(const Player& player) {
    return IsOnCrossing(*player.Find("Waiting")->GetTransform(), 0) ||
           IsOnCrossing(*player.Find("Visitor")->GetTransform(), 0);
}

bool IsTrainOnCrossing() {
    for (const Ref<TrainCoach>& coach : Scenes::FindAll<TrainCoach>())
        if (IsOnCrossing(*coach->GetTransform(), coach->Length)) return true;
    return false;
}

bool IsClosed(const Player& player) {
    return player.Find("Barrier")->GetTransform()->LocalRotation() == Quaternion();
}

TEST(LevelCrossingPlayTest, ButtonsCloseAndOpenIt) {
    Player player("LevelCrossing", {480, 270});
    player.WaitUntil("a car passes", [&] { return IsCarOnCrossing(player); });
    player.Look("open");
    player.Tap("Close");
    EXPECT_FALSE(player.Sees("Close"));
    player.WaitUntil("it is closed", [&] { return IsClosed(player); });
    EXPECT_FALSE(IsCarOnCrossing(player));
    player.WaitUntil("it can be opened", [&] { return player.Sees("Open"); });
    player.Look("closed");

    player.Tap("Open");
    player.Wait(2);
    EXPECT_TRUE(player.Sees("Close"));
    player.WaitUntil("the next car passes", [&] { return IsCarOnCrossing(player); });
}

/// Then the crossing is destroyed before its keeper.
TEST(LevelCrossingPlayTest, WhoeverQuitsWhileTheBarriersSwingLeavesNoErrors) {
    for (bool closes : {false, true}) {
        Player player("LevelCrossing", {64, 36});
        auto angle = [&] { return player.Find("Barrier")->GetTransform()->LocalRotation(); };
        player.WaitUntil("it begins to open", [&] { return angle() != Quaternion(); });
        if (!closes) continue;
        player.WaitSeconds(1.5);
        Quaternion open = angle();
        player.Tap("Close");
        player.WaitUntil("it begins to close", [&] { return angle() != open; });
    }
}

TEST(LevelCrossingPlayTest, TrainsCloseItInTime) {
    Player player("LevelCrossing", {480, 270});
    bool hasTrainPassed = false;
    for (int frame = 0; frame < 30 * 60 && !(hasTrainPassed && player.Sees("Open")); frame++) {
        player.Wait();
        if (!IsTrainOnCrossing()) continue;
        if (!hasTrainPassed) player.Look("train");
        hasTrainPassed = true;
        ASSERT_TRUE(IsClosed(player));
        ASSERT_FALSE(player.Sees("Open"));
    }
    EXPECT_TRUE(hasTrainPassed);
    EXPECT_TRUE(player.Sees("Open"));
}

TEST(LevelCrossingPlayTest, NobodyHasToKeepTheOneOfTheDiorama) {
    Player player("Diorama", {64, 36});
    bool wasTrainThere = false, wasCarThere = false;
    for (int frame = 0; frame < 40 * 60 && !(wasTrainThere && wasCarThere); frame++) {
        player.Wait();
        bool isTrainThere = IsTrainOnCrossing();
        if (isTrainThere) ASSERT_TRUE(IsClosed(player)) << "in frame " << frame;
        wasTrainThere |= isTrainThere;
        wasCarThere |= IsCarOnCrossing(player);
    }
    EXPECT_TRUE(wasTrainThere);
    EXPECT_TRUE(wasCarThere);
}

}  // namespace
