#include <gmock/gmock.h>

#include "Player.h"
#include "engine/audio/AudioOutput.h"
#include "engine/audio/AudioSource.h"
#include "engine/input/InputPlayer.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

class PlaygroundPlayTest : public testing::Test {
protected:
    Vector3 Car() const { return player.Find("MailCar")->GetTransform()->Position(); }
    std::string Letters() const { return player.TextOf("Letters"); }

    /// With the mouse, held where the thing is seen.
    void DriveTo(const std::string& name) {
        Vector2 place = player.PlaceOf(name);
        player.Do(InputPlayer::Play("mouse move " + std::to_string(int(place.x)) + " " +
                                    std::to_string(int(place.y)) +
                                    "\nmouse Left down\nwait 200\nmouse Left up\n"));
    }

    /// How loud the last moment was on one side.
    static float Loudness(int channel) {
        float samples[AudioOutput::window];
        AudioOutput::ReadSamples(channel, samples);
        float sum = 0;
        for (float sample : samples) sum += sample * sample;
        return sum;
    }

    Player player{"Playground"};
};

TEST_F(PlaygroundPlayTest, AGamepadDrivesTheCarUntilSomethingStandsInItsWay) {
    player.Do(InputPlayer::MoveLeftStick({0, 1}, 200));
    EXPECT_GT(Car().z, -2);
    EXPECT_LT(Car().z, 2) << "there is a bench";
    EXPECT_EQ(Letters(), "Letters 0 / 5");
    player.Do(InputPlayer::MoveLeftStick({0, -1}, 60));
    player.Do(InputPlayer::MoveLeftStick({1, 0}, 30));
    EXPECT_EQ(Letters(), "Letters 1 / 5");
}

TEST_F(PlaygroundPlayTest, FingerAndMouseLeadItToTheMailboxesWhichRingFromTheirPlaces) {
    player.PutFinger(player.PlaceOf("Mailboxes/West"));
    player.WaitUntil("the letter is there", [&] { return Letters() == "Letters 1 / 5"; });
    player.Wait(3);
    EXPECT_GT(Loudness(0), 1.2f * Loudness(1));
    EXPECT_GT(Loudness(1), 0);
    player.LiftFinger();

    for (const char* name : {"Mailboxes/Bakery", "Mailboxes/Toys", "Mailboxes/East", "Mailboxes/South"})
        DriveTo(name);
    EXPECT_EQ(Letters(), "All have arrived!");
    player.Look("Playground");
    player.WaitSeconds(6);
    EXPECT_EQ(Letters(), "Letters 0 / 5");
}

TEST_F(PlaygroundPlayTest, AKeyOpensTheDoorForWhoIsThere) {
    Transform& door = *player.Find("Door")->GetTransform();
    Quaternion closed = door.Rotation();
    player.Press(Key::E);
    player.WaitSeconds(1);
    EXPECT_LT(Angle(door.Rotation(), closed), 1) << "nobody is there";
    player.Find("MailCar")->GetTransform()->SetPosition({19, 0.1f, -12});
    player.Wait(5);
    EXPECT_EQ(player.TextOf("DoorHint"), "Open E");
    player.Look("PlaygroundDoor");
    player.Press(Key::E);
    player.WaitSeconds(2);
    EXPECT_EQ(player.TextOf("DoorHint"), "Close E");
    EXPECT_GT(Angle(door.Rotation(), closed), 80);
    player.Look("PlaygroundDoorOpen");
    player.Find("MailCar")->GetTransform()->SetPosition({0, 0.1f, -9});
    player.Wait(5);
    EXPECT_EQ(player.TextOf("DoorHint"), " ");
}

}  // namespace
