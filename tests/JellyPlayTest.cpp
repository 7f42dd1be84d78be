#include <gtest/gtest.h>

#include "Player.h"
#include "engine/graphics/Mesh.h"
#include "engine/rendering/MeshRenderer.h"

using namespace Engine;

namespace {

TEST(JellyPlayTest, ItNeverKeepsStill) {
    Player player("Jelly", {640, 360});
    player.Wait(2);
    Bounds before = player.Get<MeshRenderer>("Jelly").WorldBounds();
    player.WaitSeconds(1);
    auto& jelly = player.Get<MeshRenderer>("Jelly");
    EXPECT_GT(jelly.GetMesh()->VertexCount(), 2000);
    EXPECT_GT(Distance(jelly.WorldBounds().center, before.center), 0.3f);
    player.Look("Jelly");
}

}  // namespace
