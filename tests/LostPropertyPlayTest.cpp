#include <gtest/gtest.h>

#include "Player.h"
#include "engine/scene/Transform.h"
#include "zelk/app/scenes/SceneTransitionManager.h"

namespace {

TEST(LostPropertyPlayTest, WhatThePlayerKnowsAsHisOwnGoesWithHim) {
    Player player("Option", {640, 360});
    player.Wait(30);
    Zelk::SceneTransitionManager::Instance()->PushScene("LostProperty");
    player.WaitForScene("LostProperty");
    auto count = [&] { return player.Find("Things/Viewport/Content")->GetTransform()->ChildCount() - 1; };
    EXPECT_EQ(count(), 8);
    player.Look("LostProperty");

    // A gamepad begins with the first thing.
    player.Press(Engine::GamepadButton::Down);
    player.Press(Engine::GamepadButton::A);
    auto answer = [&](const std::string& key) {
        player.WaitUntil("the question is there", [&] { return player.Sees(key); });
        player.Wait(30);
        player.Look("LostPropertyQuestion");
        player.Tap(key);
        player.WaitUntil("the question has gone", [&] { return player.Sees("Item(Clone)"); });
    };
    answer("CancelButton");
    EXPECT_EQ(count(), 8);
    player.Tap("Item(Clone)");
    answer("OKButton");
    EXPECT_EQ(count(), 7);

    player.Tap("BackButton");
    player.WaitForScene("Option");
}

}  // namespace
