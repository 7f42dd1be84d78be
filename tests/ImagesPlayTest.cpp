#include <gtest/gtest.h>

#include "Player.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/scene/Transform.h"
#include "engine/ui/controls/Button.h"
#include "zelk/ui/images/UISimpleImageBase.h"

using namespace Engine;
using Zelk::UISimpleImageBase;

namespace {

TEST(ImagesPlayTest, TheFingerPaintsPegsAndKeysShowThatTheyArePressed) {
    Player player("Images", {960, 540});
    player.Wait(10);
    auto colorOf = [&](int peg) {
        return player.Find("Pegs")
            ->GetTransform()
            ->Child(peg)
            ->GetSceneObject()
            ->GetComponent<UISimpleImageBase>()
            .Palette();
    };
    // The peg in the middle, and others left of it in its row.
    constexpr int middle = 6 * 26 + 13;
    std::string before = colorOf(middle);
    EXPECT_FALSE(player.Get<Button>("BackKey").IsInteractable());
    player.Tap("Paints/Teal");
    player.Wait(5);
    player.Drag("Pegs", {-100, 0});
    for (int peg : {middle, middle - 2, middle - 4}) EXPECT_EQ(colorOf(peg), "Teal");
    player.Wait(20);
    player.Look("Painted");
    player.Tap("BackKey");
    EXPECT_EQ(colorOf(middle), before);
    EXPECT_FALSE(player.Get<Button>("BackKey").IsInteractable());
    player.Wait(5);
    player.Tap("ClearKey");
    EXPECT_EQ(colorOf(middle), "Cream");

    player.Wait(30);
    auto colorAt = [&](const char* name, Vector2 place) {
        return player.Look(name).Pixel(int(place.x), int(place.y));
    };
    Vector2 key = player.PlaceOf("TrainKey"), left = key - Vector2{50, 20}, right = key + Vector2{50, -20};
    Color32 usual = colorAt("AtRest", left);
    auto touch = [&](InputEvent::Kind kind) { Input::Send({.kind = kind, .value = {left.x, left.y, 0}}); };
    touch(InputEvent::Kind::TouchDown);
    player.Wait(4);
    EXPECT_LT(colorAt("Pressing", left).r, usual.r - 15);
    EXPECT_NEAR(colorAt("Pressing", right).r, usual.r, 3);
    player.Wait(10);
    EXPECT_LT(colorAt("Pressed", right).r, usual.r - 15);
    touch(InputEvent::Kind::TouchUp);
    player.Wait(40);
    EXPECT_EQ(colorAt("LetGo", left), usual);
    EXPECT_EQ(colorOf(middle), before);
}

}  // namespace
