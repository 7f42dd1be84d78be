/*
 * Plays the Workshop scene: a house sawn in two and joined again, drawn shapes that become solid
 * and fall, petals drifting on a pond, and sand that heaps up. The fixture gives each test a new
 * Player of 640 by 360 pixels, and the drawing coordinates are meant for that size. Results are
 * read from positions, bounds and vertex counts.
 */
#include <gmock/gmock.h>

#include "Player.h"
#include "engine/graphics/Mesh.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Transform.h"

using namespace Engine;

namespace {

struct WorkshopPlayTest : testing::Test {
    Player player{"Workshop", {640, 360}};

    Vector3 PlaceOf(const std::string& name) { return player.Find(name)->GetTransform()->Position(); }
    Bounds BoxOf(const std::string& name) { return player.Get<MeshRenderer>(name).WorldBounds(); }

    /// A round line, so many pixels around a point.
    void Draw(Vector2 middle, float radius) {
        std::string steps;
        // Eighteen steps of 20 degrees make a full turn. Going on to step 20, at 400 degrees, lets
        // the line overlap its beginning by 40 degrees, so the ring is surely closed.
        for (int i = 0; i <= 20; i++) {
            float angle = float(i) * 2 * pi / 18;
            steps += std::string("touch 0 ") +
                     (i == 0    ? "down "
                      : i == 20 ? "up "
                                : "move ") +
                     std::to_string(int(middle.x + radius * std::cos(angle))) + " " +
                     std::to_string(int(middle.y + radius * std::sin(angle))) + "\nwait 1\n";
        }
        player.Do(InputPlayer::Play(steps));
    }
};

TEST_F(WorkshopPlayTest, AHouseIsSawnThroughAndPutTogether) {
    Bounds whole = BoxOf("House");
    player.Tap("House");
    player.WaitSeconds(2);
    player.Look("WorkshopSawn");
    // The upper part keeps the name House and the lower one is the new object, which is gone again
    // after the second tap.
    Bounds upper = BoxOf("House"), lower = BoxOf("House(Right)");
    EXPECT_GT(upper.center.x, lower.center.x + 8);
    EXPECT_NEAR(upper.Min().y, whole.Min().y, 0.3f) << "it stands on the ground";
    EXPECT_NEAR(upper.Size().y + lower.Size().y, whole.Size().y, 1.2f);

    player.Tap("House");
    player.WaitSeconds(2);
    EXPECT_FALSE(player.TryFind("House(Right)"));
    EXPECT_NEAR(Distance(BoxOf("House").center, whole.center), 0, 0.01f);
}

TEST_F(WorkshopPlayTest, WhatIsDrawnBecomesSolidAndFalls) {
    Draw({405, 230}, 20);
    EXPECT_GT(PlaceOf("Cookie").y, 6);
    // Five more shapes in a row, 30 pixels apart, with heights and sizes that vary by the
    // remainder: the first is at (435, 212) with radius 19.
    for (int i = 1; i < 6; i++)
        Draw({405.f + 30 * float(i), 190.f + 22 * float(i % 3)}, 15 + 4 * float(i % 3));
    player.Look("WorkshopFalling");
    player.WaitSeconds(3);
    player.Look("WorkshopFallen");
    // It lies in the tray.
    EXPECT_LT(PlaceOf("Cookie").y, 4);
    EXPECT_GT(BoxOf("Cookie").Min().y, 0.5f);
}

TEST_F(WorkshopPlayTest, TheWaterCarriesPetals) {
    std::vector<Vector3> before;
    auto petals = [&] { return player.Find("Pond")->GetTransform()->Children(); };
    player.WaitSeconds(2);
    // Positions are copied, since the transforms themselves will have moved on by the time of the
    // comparison.
    for (const Transform* petal : petals()) before.push_back(petal->LocalPosition());
    player.WaitSeconds(1);
    std::vector<Transform*> after = petals();
    int moved = 0;
    for (std::size_t i = 0; i < after.size(); i++) {
        EXPECT_LT(Length(after[i]->LocalPosition()), 6.1f);
        // The comparison counts as 0 or 1, so this adds up the petals that went further than 0.1.
        moved += Distance(after[i]->LocalPosition(), before[i]) > 0.1f;
    }
    EXPECT_GT(moved, 30);
}

TEST_F(WorkshopPlayTest, SandHeapsUpUnderTheFinger) {
    player.Wait(2);
    // Asks the renderer for its mesh on each call, so a mesh that has been exchanged meanwhile is
    // counted too.
    auto sand = [this] { return player.Get<MeshRenderer>("Sand").GetMesh()->VertexCount(); };
    int before = sand();
    player.Drag("Sandpit", {40, 10}, 60);
    player.Look("WorkshopSand");
    EXPECT_GT(sand(), before + 300);
}

}  // namespace
