#include <gtest/gtest.h>

#include "Player.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/Camera.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;

namespace {

/// A finger on the view that never rests.
class RestlessFinger {
public:
    ~RestlessFinger() { Send("up"); }
    void Move() {
        Send(std::exchange(isDown, true) ? "move" : "down");
        angle += 0.15f;
    }

private:
    void Send(const std::string& what) const {
        Input::Send(InputEvent::FromText("touch 3 " + what + " " +
                                         std::to_string(190 + 20 * std::sin(angle)) + " " +
                                         std::to_string(90 + 20 * std::cos(angle))));
    }
    bool isDown = false;
    float angle = 0;
};

TEST(CamerasPlayTest, EveryWayOfLookingGoesOverIntoEveryOther) {
    Player player("Cameras", {320, 180});
    player.Wait(30);
    auto finger = std::make_unique<RestlessFinger>();
    auto change = [&](const std::string& from, const std::string& to) {
        SCOPED_TRACE(from + " to " + to);
        bool isCut = from == "Ride" || to == "Ride";
        player.Tap(to);
        Vector3 place = Camera::Main()->GetTransform()->Position();
        Quaternion rotation = Camera::Main()->GetTransform()->Rotation();
        for (int i = 1; i <= 12; i++) {
            finger->Move();
            player.Wait();
            const Transform& now = *Camera::Main()->GetTransform();
            if (!isCut || i > 3) {
                EXPECT_LT(Distance(now.Position(), place), 8) << i;
                EXPECT_LT(Angle(now.Rotation(), rotation), 20) << i;
            }
            EXPECT_GT(now.Position().y, 1.5f);
            place = now.Position();
            rotation = now.Rotation();
        }
        player.Look(from + to);
    };
    const std::string ways[] = {"Orbit", "Ride", "Walk", "Map", "Slide", "Device"};
    std::string present = "Orbit";
    for (int i = 0; i < 6; i++) {
        change(std::exchange(present, ways[i]), ways[i]);
        for (int j = i + 1; j < 6; j++) {
            change(ways[i], ways[j]);
            change(ways[j], ways[i]);
        }
    }

    // All come to rest.
    finger = nullptr;
    for (const char* way : {"Walk", "Map", "Orbit"}) {
        player.Tap(way);
        player.WaitSeconds(1.5);
        Vector3 place = Camera::Main()->GetTransform()->Position();
        Quaternion rotation = Camera::Main()->GetTransform()->Rotation();
        player.Wait(30);
        EXPECT_LT(Distance(Camera::Main()->GetTransform()->Position(), place), 1e-3f) << way;
        EXPECT_LT(Angle(Camera::Main()->GetTransform()->Rotation(), rotation), 1e-2f) << way;
    }
}

/// "moves", "turns" and "zooms": what the view does while a part of the gamepad is held, and soon after.
std::string EffectOf(Player& player, GamepadAxis axis) {
    auto hold = [axis](float value) {
        Input::Send({.kind = InputEvent::Kind::GamepadMove, .control = int(axis), .value = {value, 0, 0}});
    };
    const Camera& camera = *Camera::Main();
    Vector3 place = camera.GetTransform()->Position();
    Quaternion rotation = camera.GetTransform()->Rotation();
    float fieldOfView = camera.fieldOfView;
    hold(0.6f);
    player.Wait(12);
    hold(0);
    player.Wait(40);
    std::string effect;
    if (Distance(camera.GetTransform()->Position(), place) > 0.1f) effect += "moves ";
    if (Angle(camera.GetTransform()->Rotation(), rotation) > 1) effect += "turns ";
    if (std::abs(camera.fieldOfView - fieldOfView) > 1) effect += "zooms ";
    return effect;
}

TEST(CamerasPlayTest, AGamepadMovesEveryView) {
    Player player("Cameras", {160, 90});
    Input::Send({.kind = InputEvent::Kind::GamepadConnect, .text = "Pad"});
    player.Wait(30);
    struct Case {
        const char* way;
        const char *left, *right, *trigger;
    };
    for (const Case& each : {Case{"Orbit", "moves ", "moves turns ", "zooms "},
                             {"Walk", "moves ", "turns ", "zooms "},
                             {"Map", "moves ", "moves turns ", "moves "},
                             {"Slide", "", "moves ", "zooms "}}) {
        SCOPED_TRACE(each.way);
        player.Tap(each.way);
        player.WaitSeconds(1.5);
        EXPECT_EQ(EffectOf(player, GamepadAxis::LeftY), each.left);
        EXPECT_EQ(EffectOf(player, GamepadAxis::RightX), each.right);
        EXPECT_EQ(EffectOf(player, GamepadAxis::LeftTrigger), each.trigger);
    }
    // What stands in for a gyroscope looks around by itself.
    player.Tap("Device");
    player.WaitSeconds(0.6);
    Quaternion before = Camera::Main()->GetTransform()->Rotation();
    player.WaitSeconds(0.5);
    EXPECT_GT(Angle(Camera::Main()->GetTransform()->Rotation(), before), 5);
}

TEST(CamerasPlayTest, ThumbsWalkAlongThePlatformAndLookAround) {
    Player player("Cameras", {640, 360});
    player.Wait(30);
    player.Tap("Walk");
    player.WaitSeconds(1.2);
    auto feet = [] { return Zelk::VirtualCameraManager::Instance()->GetLookAroundMovePosition(); };
    Vector3 start = feet();
    player.Drag("Walking", {0, 40}, 60);
    EXPECT_LT(feet().x, start.x - 3);
    EXPECT_NEAR(feet().y, start.y, 0.1f);
    Vector3 end = feet();
    player.Drag("Looking", {40, 0}, 60);
    player.WaitSeconds(1);
    EXPECT_LT(Distance(feet(), end), 0.05f);
    EXPECT_GT(Camera::Main()->GetTransform()->Forward().z, 0.3f);  // To the right, over the town.
    player.Tap("Jump");
    player.Wait(20);
    EXPECT_GT(feet().y, start.y + 1);
    player.Look("Jumping");
}

}  // namespace
