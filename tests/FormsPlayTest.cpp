#include <gtest/gtest.h>

#include "Player.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Scene.h"
#include "rendering/skies/SunsetPass.h"

using namespace Engine;

namespace {

TEST(FormsPlayTest, TheMenuChangesComponentsAtOnce) {
    Player player("Forms", {640, 360});
    player.WaitSeconds(1);
    player.Look("Forms");
    player.Tap("top/Viewport/Content/Hat");
    player.WaitSeconds(0.5);
    player.Look("FormsHat");
    auto height = [&] { return player.Get<MeshRenderer>("A/Hat").WorldBounds().Size().y; };
    float before = height();
    player.Drag("Hat/Viewport/Content/SliderRow(Clone)/Slider", {20, 0});
    EXPECT_GT(height(), before + 0.5f);
    player.Tap("Hat/Viewport/Content/enabled");
    EXPECT_FALSE(player.Find("A/Hat")->GetComponentsInChildren<Component>().back()->IsEnabled());

    player.Tap("Return");
    player.WaitSeconds(0.5);
    player.Tap("top/Viewport/Content/Camera");
    player.WaitSeconds(0.5);
    player.Look("FormsSky");
    Ref<Zelk::SunsetPass> sky = Scenes::TryFindFirst<Zelk::SunsetPass>();
    float sameSky = sky->skyRandom;
    EXPECT_FALSE(player.TryFind("Camera/Viewport/Content/horizon")) << "this sky has none";
    for (int i = 0; i < 20 && !player.Sees("Camera/Viewport/Content/Random"); i++)
        player.Drag("Camera/Viewport", {0, 30}, 5);
    player.Tap("Camera/Viewport/Content/Random");
    EXPECT_NE(sky->skyRandom, sameSky);
    player.Wait(2);
    player.Look("FormsOtherSky");
}

}  // namespace
