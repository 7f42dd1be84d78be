#include <gmock/gmock.h>

#include <cmath>

#include "Player.h"
#include "engine/base/Log.h"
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

TEST(LevelCrossingPlayTest, OneMayLeaveWhileTheBarriersSwing) {
    std::vector<std::string> errors;
    Log::Listener listener([&](const Log::Entry& entry) {
        if (entry.level != Log::Level::Information) errors.push_back(entry.text);
    });
    for (bool closes : {false, true}) {
        Player player("LevelCrossing", {64, 36});
        player.Wait(20);
        if (!closes) continue;
        player.WaitUntil("a car passes", [&] { return IsCarOnCrossing(player); });
        player.Tap("Close");
        player.Wait(40);
    }
    EXPECT_THAT(errors, testing::IsEmpty());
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
