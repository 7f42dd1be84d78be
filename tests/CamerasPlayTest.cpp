#include <gtest/gtest.h>

#include "Player.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/Camera.h"

using namespace Engine;

namespace {

TEST(CamerasPlayTest, EveryWayOfLookingGoesOverIntoEveryOther) {
    Player player("Cameras", {320, 180});
    player.Wait(30);
    // From each to each other one, with a finger on the view until the last moment.
    const char* const ways[] = {"Orbit",  "Map",   "Slide", "Device", "Orbit", "Slide", "Map",
                                "Device", "Slide", "Orbit", "Device", "Map",   "Orbit"};
    for (const char* way : ways) {
        player.Tap(way);
        Input::Send(InputEvent::FromText("touch 3 down 200 90"));
        Vector3 place = Camera::Main()->GetTransform()->Position();
        Quaternion rotation = Camera::Main()->GetTransform()->Rotation();
        for (int i = 1; i <= 8; i++) {
            Input::Send(InputEvent::FromText("touch 3 move " + std::to_string(200 + i * 2) + " 90"));
            player.Wait();
            Transform& now = *Camera::Main()->GetTransform();
            EXPECT_LT(Distance(now.Position(), place), 8) << way << " " << i;
            EXPECT_LT(Angle(now.Rotation(), rotation), 20) << way << " " << i;
            EXPECT_GT(now.Position().y, 1) << way;
            place = now.Position();
            rotation = now.Rotation();
        }
        Input::Send(InputEvent::FromText("touch 3 up 216 90"));
        player.Look(way);
    }
    // Cuts to and from the train, which goes on.
    for (const char* way : {"Ride", "Map", "Ride", "Orbit"}) {
        player.Tap(way);
        player.Wait(20);
        player.Look(std::string("Then") + way);
    }
    EXPECT_GT(Camera::Main()->GetTransform()->Position().y, 10);
}

}  // namespace
