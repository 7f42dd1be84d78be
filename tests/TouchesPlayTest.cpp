#include <gtest/gtest.h>

#include <filesystem>

#include "Player.h"
#include "engine/base/Time.h"
#include "engine/device/Device.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/input/InputRecorder.h"
#include "engine/rendering/Camera.h"

using namespace Engine;

namespace {

/// Makes each frame take longer.
class SlowMachine final : public Clock {
public:
    explicit SlowMachine(double factor) : factor(factor) { Replace(this); }
    ~SlowMachine() override { Replace(&original); }
    double Seconds() override { return original.Seconds() * factor; }
    std::int64_t UtcTicks() override { return original.UtcTicks(); }
    void Sleep(double seconds) override { original.Sleep(seconds / factor); }

private:
    Clock& original = Clock::Current();
    double factor;
};

/// On the sample scene, where fingers move the table.
class Table {
public:
    /// What of the table's plane is seen there.
    Vector3 Below(Vector2 pixel) const {
        Ray ray = Camera::Main()->ScreenToRay(pixel);
        return ray.At(-ray.origin.y / ray.direction.y);
    }
    /// Two fingers, from one place to another each.
    void Pinch(Vector2 fromA, Vector2 toA, Vector2 fromB, Vector2 toB) {
        auto send = [](InputEvent::Kind kind, int finger, Vector2 place) {
            Input::Send({kind, finger, 0, {place.x, place.y, 0}});
        };
        send(InputEvent::Kind::TouchDown, 5, fromA);
        send(InputEvent::Kind::TouchDown, 6, fromB);
        constexpr int frames = 20;
        for (int i = 1; i <= frames; i++) {
            player.Wait();
            send(InputEvent::Kind::TouchMove, 5, Mix(fromA, toA, float(i) / frames));
            send(InputEvent::Kind::TouchMove, 6, Mix(fromB, toB, float(i) / frames));
        }
        player.Wait(4);
        send(InputEvent::Kind::TouchUp, 5, toA);
        send(InputEvent::Kind::TouchUp, 6, toB);
        player.Wait(2);
    }
    std::string Sign() const { return player.TextOf("Sign/Text"); }

    Player player{"Touches", {640, 360}};
};

TEST(TouchesPlayTest, WhatIsTouchedStaysBelowTheFingers) {
    Table table;
    table.player.Do(InputPlayer::Tap({300, 120}));
    EXPECT_EQ(table.Sign(), "Tap");
    // The glass in the corner shows the same place.
    Image seen = table.player.Look("Tap");
    Color32 touchedColour = seen.Pixel(300, 120), inGlass = seen.Pixel(586, 66);
    EXPECT_NEAR(inGlass.r, touchedColour.r, 25);
    EXPECT_NEAR(inGlass.g, touchedColour.g, 25);
    EXPECT_NEAR(inGlass.b, touchedColour.b, 25);

    // Held at the end, it does not glide on.
    Vector3 touched = table.Below({400, 100});
    Input::Send(InputEvent::FromText("touch 3 down 400 100"));
    for (int x = 400; x >= 200; x -= 8) {
        table.player.Wait();
        Input::Send(InputEvent::FromText("touch 3 move " + std::to_string(x) + " 100"));
    }
    table.player.Wait(20);
    Vector3 held = table.Below({200, 100});
    // Up to the size of a tap.
    EXPECT_LT(Distance(held, touched), Distance(table.Below({400, 100}), table.Below({365, 100})));
    Input::Send(InputEvent::FromText("touch 3 up 200 100"));
    table.player.WaitSeconds(0.5);
    EXPECT_LT(Distance(table.Below({200, 100}), held), 0.1f);
    EXPECT_EQ(table.Sign(), "Drag");

    // Spread, they bring it nearer.
    float height = Camera::Main()->GetTransform()->Position().y;
    table.Pinch({280, 180}, {180, 180}, {360, 180}, {460, 180});
    EXPECT_LT(Camera::Main()->GetTransform()->Position().y, height * 0.7f);
    EXPECT_NE(table.Sign().find("Larger"), std::string::npos) << table.Sign();
    table.player.Look("Spread");
    float turned = Camera::Main()->GetTransform()->Rotation().ToEuler().y;
    table.Pinch({220, 180}, {320, 80}, {420, 180}, {320, 280});
    EXPECT_GT(std::abs(Camera::Main()->GetTransform()->Rotation().ToEuler().y - turned), 45);
    EXPECT_NE(table.Sign().find("Turn"), std::string::npos) << table.Sign();
    table.player.Look("Turn");
}

TEST(TouchesPlayTest, AThrowGoesAsFarOnASlowMachine) {
    float ways[2];
    for (bool isSlow : {false, true}) {
        Table table;
        SlowMachine machine(isSlow ? 4 : 1);
        float start = Camera::Main()->GetTransform()->Position().x;
        table.player.Do(InputPlayer::Drag({400, 100}, {240, 100}, isSlow ? 3 : 12));
        EXPECT_EQ(table.Sign(), "Flick");
        table.player.Wait(isSlow ? 30 : 120);
        ways[isSlow] = Camera::Main()->GetTransform()->Position().x - start;
    }
    EXPECT_GT(ways[0], 10);
    EXPECT_NEAR(ways[1] / ways[0], 1, 0.35f);
}

TEST(TouchesPlayTest, ARecordingLeadsToTheSamePlace) {
    std::string file =
        std::filesystem::temp_directory_path() / ("touches" + std::to_string(getpid()) + ".txt");
    Vector3 position;
    Quaternion rotation;
    {
        Table table;
        {
            InputRecorder recorder(file);
            table.player.Do(InputPlayer::Drag({400, 100}, {240, 140}, 12));
            table.Pinch({220, 180}, {280, 80}, {420, 180}, {460, 280});
            table.player.Wait(10);
        }
        table.player.WaitSeconds(4);  // It comes to rest.
        position = Camera::Main()->GetTransform()->Position();
        rotation = Camera::Main()->GetTransform()->Rotation();
    }
    Table table;
    table.player.Do(InputPlayer::PlayFile(file));
    table.player.WaitSeconds(4);
    EXPECT_LT(Distance(Camera::Main()->GetTransform()->Position(), position), 0.2f);
    EXPECT_LT(Angle(Camera::Main()->GetTransform()->Rotation(), rotation), 0.2f);
    std::filesystem::remove(file);
}

}  // namespace
