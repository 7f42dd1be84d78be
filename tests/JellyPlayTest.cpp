#include <gtest/gtest.h>

#include "Player.h"
#include "engine/graphics/Mesh.h"
#include "engine/physics/SphereCollider.h"
#include "engine/rendering/MeshRenderer.h"

using namespace Engine;

namespace {

TEST(JellyPlayTest, ItNeverKeepsStill) {
    Player player("Jelly", {320, 180});
    auto balls = [&] {
        std::vector<Vector3> places;
        player.Find("Jelly")->ForEachComponent<SphereCollider>(
            [&](const SphereCollider& ball) { places.push_back(ball.Center()); });
        return places;
    };
    player.WaitSeconds(1);
    std::vector<Vector3> before = balls();
    player.Look("Jelly");
    player.Wait(6);
    std::vector<Vector3> after = balls();
    int moved = 0;
    for (std::size_t i = 0; i < after.size(); i++) moved += after[i] != before[i];
    EXPECT_GT(moved, 1000) << "not only the one that goes round them";
    EXPECT_GT(player.Get<MeshRenderer>("Jelly").GetMesh()->VertexCount(), 2000);
    player.Look("JellyLater");
}

}  // namespace
