/*
 * Opens the scene "Forms" and works its menu, once with taps and drags and once with a gamepad.
 * The first test compares the components in the scene before and after a row is used, which shows
 * that changes arrive at once. The second follows only the selection, from the list into a page
 * and back out.
 */
#include <gtest/gtest.h>

#include "Player.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/MeshRenderer.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/rendering/skies/SunsetPass.h"

using namespace Engine;

namespace {

TEST(FormsPlayTest, TheMenuChangesComponentsAtOnce) {
    Player player("Forms", {640, 360});
    player.WaitSeconds(1);
    player.Look("Forms");
    player.Tap("top/Viewport/Content/Hat");
    player.WaitSeconds(0.5);
    player.Look("FormsHat");
    // Measures the bounds afresh at each call, so the same expression serves before and after the
    // drag.
    auto height = [&] { return player.Get<MeshRenderer>("A/Hat").WorldBounds().Size().y; };
    float before = height();
    player.Drag("Hat/Viewport/Content/SliderRow(Clone)/Slider", {20, 0});
    EXPECT_GT(height(), before + 0.5f);
    player.Tap("Hat/Viewport/Content/enabled");
    // The row "enabled" belongs to the last component found at or below the hat, and that one must
    // now be off.
    EXPECT_FALSE(player.Find("A/Hat")->GetComponentsInChildren<Component>().back()->IsEnabled());

    player.Tap("Return");
    player.WaitSeconds(0.5);
    player.Tap("top/Viewport/Content/Camera");
    player.WaitSeconds(0.5);
    player.Look("FormsSky");
    Ref<Zelk::SunsetPass> sky = Scenes::TryFindFirst<Zelk::SunsetPass>();
    // Kept as a number, because the tap changes the value in the component itself.
    float sameSky = sky->skyRandom;
    EXPECT_FALSE(player.TryFind("Camera/Viewport/Content/horizon")) << "this sky has none";
    // Scrolls on until the button is in view, but at most twenty times, so a missing button ends
    // in a failing tap and not in an endless loop.
    for (int i = 0; i < 20 && !player.Sees("Camera/Viewport/Content/Random"); i++)
        player.Drag("Camera/Viewport", {0, 30}, 5);
    player.Tap("Camera/Viewport/Content/Random");
    EXPECT_NE(sky->skyRandom, sameSky);
    player.Wait(2);
    player.Look("FormsOtherSky");
}

TEST(FormsPlayTest, AGamepadStaysOnTheRows) {
    Player player("Forms", {320, 180});
    // The gamepad has to be connected before the menu is used, so that the selection can follow
    // it.
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    player.WaitSeconds(1);
    auto press = [&](GamepadButton button, const char* selected) {
        player.Press(button);
        player.WaitSeconds(0.6);
        EXPECT_EQ(EventSystem::Current()->Selected(), player.Find(selected));
    };
    press(GamepadButton::A, "Hat/Viewport/Content/enabled");
    press(GamepadButton::B, "top/Viewport/Content/Hat");
    press(GamepadButton::Down, "top/Viewport/Content/Drum");
    press(GamepadButton::A, "Drum/Viewport/Content/enabled");
    // There is no row above the first one, so the selection stays where it is.
    press(GamepadButton::Up, "Drum/Viewport/Content/enabled");
    // Back in the list, the cursor stands on the entry that was opened and not on the first.
    press(GamepadButton::B, "top/Viewport/Content/Drum");
    // From the list itself, the same button closes the whole menu.
    player.Press(GamepadButton::B);
    player.WaitSeconds(1);
    EXPECT_FALSE(player.TryFind("SimpleMenuDialog"));
}

}  // namespace
