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

    player.Tap("Item(Clone)");
    player.WaitUntil("the question is there", [&] { return player.Sees("CancelButton"); });
    player.Wait(30);
    player.Look("LostPropertyQuestion");
    player.Tap("CancelButton");
    player.WaitUntil("the question has gone", [&] { return player.Sees("Item(Clone)"); });
    EXPECT_EQ(count(), 8);
    // A gamepad begins with the first thing.
    player.Press(Engine::GamepadButton::Down);
    player.Press(Engine::GamepadButton::A);
    player.WaitUntil("the question is there", [&] { return player.Sees("OKButton"); });
    player.Tap("OKButton");
    player.WaitUntil("one has gone", [&] { return count() == 7 && player.Sees("BackButton"); });

    player.Tap("BackButton");
    player.WaitForScene("Option");
}

}  // namespace
