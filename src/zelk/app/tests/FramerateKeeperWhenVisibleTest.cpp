/*
 * Checks that the component asks for 30 frames per second while it is enabled and its object is in
 * view, and withdraws the request when it is disabled, moved out of sight or destroyed.
 */
#include "zelk/app/time/FramerateKeeperWhenVisible.h"

#include "zelk/app/time/FramerateManager.h"
#include "zelk/rendering/tests/CaptureFixture.h"

namespace Zelk {
namespace {

class FramerateKeeperWhenVisibleTest : public CaptureFixture {};

TEST_F(FramerateKeeperWhenVisibleTest, AsksOnceWhileItIsSeen) {
    MakeScene();
    // Gives visibility three frames to settle; 0 then means that nobody asks.
    auto wanted = [this] {
        Step(3);
        return FramerateManager::Instance()->UpperFramerate();
    };
    auto mill = squares[0]->GetSceneObject()->AddComponent<FramerateKeeperWhenVisible>();
    EXPECT_EQ(wanted(), 30);
    mill->SetEnabled(false);
    EXPECT_EQ(wanted(), 0);
    mill->SetEnabled(true);
    EXPECT_EQ(wanted(), 30);
    squares[0]->GetTransform()->SetPosition({-500, 0, 60});
    EXPECT_EQ(wanted(), 0);
    squares[0]->GetTransform()->SetPosition({0, 0, 60});
    EXPECT_EQ(wanted(), 30);
    DestroyNow(mill);
    EXPECT_EQ(wanted(), 0);
}

}  // namespace
}  // namespace Zelk
