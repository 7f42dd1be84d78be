/*
 * Drives the Widgets scene through a Player by touch, mouse and gamepad and checks what the
 * controls do to the toys, the sign and the list. Each test makes its own Player, so no test
 * builds on the state of another. The later tests check that the long list gets by with few
 * objects, that a picture built piece by piece equals one built anew, and that depth and layout
 * hold on several screen sizes.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "Player.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/TextField.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/EventSystem.h"
#include "zelk/ui/covers/MarkBase.h"

using namespace Engine;

namespace {

/// As if everything on all canvases had just come.
void BuildCanvasesAnew() {
    // The canvases and their graphics are copied into vectors first, so the loops do not depend on
    // lists that switching a canvas off and on may change.
    for (Canvas* canvas : std::vector(Canvas::InOrder())) {
        std::vector<Graphic*> graphics = canvas->Graphics();
        canvas->SetEnabled(false);
        canvas->SetEnabled(true);
        for (Graphic* graphic : graphics) graphic->MarkDirty();
    }
}

TEST(WidgetsPlayTest, EverythingWorksByTouch) {
    Player player("Widgets");
    player.Tap("Choices/Bakery");
    EXPECT_TRUE(player.TryFind("Toys/Bakery"));
    EXPECT_FALSE(player.TryFind("Toys/House"));
    EXPECT_FALSE(player.Get<Toggle>("Choices/House").IsOn());
    player.Tap("Choices/Bakery");  // One of them stays on.
    EXPECT_TRUE(player.Get<Toggle>("Choices/Bakery").IsOn());

    Quaternion before = player.Find("Toys")->GetTransform()->LocalRotation();
    player.Drag("Turning/Way/Knob", {-60, 5});
    EXPECT_LT(player.Get<Slider>("Turning").Value(), 100);
    EXPECT_NE(player.Find("Toys")->GetTransform()->LocalRotation(), before);

    player.Tap("Spinning");
    // Taken again, because the drag has already turned the toys and only the turning from here on
    // shall count.
    before = player.Find("Toys")->GetTransform()->LocalRotation();
    player.WaitSeconds(0.2);
    EXPECT_NE(player.Find("Toys")->GetTransform()->LocalRotation(), before);

    player.Tap("Name");
    player.Type("みどり");
    // The backspace takes the x away again, so "みどり" and "まちx" leave "みどりまち". The sign still reads
    // "No name" until the writing ends.
    player.Type("まちx\b");
    player.Look("writing");
    EXPECT_EQ(player.TextOf("Sign"), "No name");
    player.Tap("Spinning");  // A touch elsewhere ends the writing.
    EXPECT_EQ(player.TextOf("Sign"), "みどりまち");

    player.Tap("Go");
    player.WaitSeconds(0.1);
    EXPECT_GT(player.Find("Toys")->GetTransform()->LocalPosition().y, 0.5f);
}

TEST(WidgetsPlayTest, EverythingWorksByMouse) {
    Player player("Widgets");
    player.Click("Choices/Windmill");
    EXPECT_TRUE(player.TryFind("Toys/Windmill"));
    player.DragWithMouse("Turning/Way/Knob", {-80, 0});
    EXPECT_LT(player.Get<Slider>("Turning").Value(), 100);
    player.Click("Name");
    // The line break ends the writing, where the touch test ends it by tapping another control.
    player.Type("Park\n");
    EXPECT_EQ(player.TextOf("Sign"), "Park");
    EXPECT_FALSE(player.Get<TextField>("Name").IsWriting());

    player.PointAt("Go");
    player.WaitSeconds(0.2);
    EXPECT_EQ(player.Get<Selectable>("Go").State(), SelectionState::Highlighted);
    player.TurnWheel("List", -3);
    player.WaitSeconds(0.3);
    // Three steps of the wheel must carry the content more than 200 units, so over 66 for each
    // step.
    EXPECT_GT(player.Get<RectTransform>("List/Viewport/Content").AnchoredPosition().y, 200);
}

TEST(WidgetsPlayTest, EverythingWorksByGamepad) {
    Player player("Widgets");
    // Reads through the current selection without a check, so it may be called only once something
    // is selected; here the first press of Down sees to that.
    auto selected = [] { return EventSystem::Current()->Selected()->Name(); };
    player.Press(GamepadButton::Down);
    EXPECT_EQ(selected(), "Go");
    player.Press(GamepadButton::Left);
    EXPECT_EQ(selected(), "Back");
    player.Press(GamepadButton::Down);
    EXPECT_EQ(selected(), "House");
    player.Press(GamepadButton::Right);
    player.Press(GamepadButton::A);
    EXPECT_TRUE(player.TryFind("Toys/Bakery"));

    player.Press(GamepadButton::Down);
    EXPECT_EQ(selected(), "Turning");
    // The value is read here because the test only knows the change: two presses to the left take
    // off 36, which is 18 for each if the steps are equal.
    float value = player.Get<Slider>("Turning").Value();
    player.Press(GamepadButton::Left);
    player.Press(GamepadButton::Left);
    EXPECT_FLOAT_EQ(player.Get<Slider>("Turning").Value(), value - 36);
    player.WaitSeconds(0.2);
    player.Look("selected");

    player.Press(GamepadButton::Down);
    player.Press(GamepadButton::A);
    EXPECT_TRUE(player.Get<Toggle>("Spinning").IsOn());
    player.Press(GamepadButton::Down);
    // The button opens the selected text field for writing; without it the typed text would not
    // reach the sign.
    player.Press(GamepadButton::A);
    player.Type("Hill\n");
    EXPECT_EQ(player.TextOf("Sign"), "Hill");
}

TEST(WidgetsPlayTest, TheListFollowsTheGamepad) {
    Player player("Widgets", {640, 360});
    // This first press only brings the selection to a control above the list, so that the next
    // one, in the loop, lands on Row1.
    player.Press(GamepadButton::Down);
    // Being selected is not enough: the row must also be seen, so the list has to scroll along
    // with the selection.
    auto go = [&](GamepadButton button, int row) {
        player.Press(button);
        player.WaitSeconds(0.1);
        std::string name = "Row" + std::to_string(row);
        EXPECT_EQ(EventSystem::Current()->Selected()->Name(), name);
        EXPECT_TRUE(player.Sees(name));
    };
    for (int row = 1; row <= 12; row++) go(GamepadButton::Down, row);
    // Starts at 11 because the selection already stands on Row12, and the first press of Up leaves
    // it.
    for (int row = 11; row >= 1; row--) go(GamepadButton::Up, row);
}

TEST(WidgetsPlayTest, TenThousandRowsScrollThroughAFewObjects) {
    Player player("Widgets");
    const Transform& content = *player.Find("List/Viewport/Content")->GetTransform();
    // Ten thousand rows share fewer than 15 objects. The count is taken again at the end of the
    // test, after the list has been to its last row, to show that scrolling does not pile up
    // objects.
    EXPECT_LT(content.ChildCount(), 15);

    // Let go, the list runs on, and comes to rest.
    auto& scroll = player.Get<ScrollView>("List");
    player.Drag("Row5", {0, 250}, 6);
    // Read right after the drag, so the 50 units gained in the next 0.3 seconds come from the list
    // running on and not from the finger.
    float y = scroll.Content()->AnchoredPosition().y;
    player.WaitSeconds(0.3);
    EXPECT_GT(scroll.Content()->AnchoredPosition().y, y + 50);
    // The list has to stand still before the jump, or its remaining speed would blur the positions
    // compared below.
    player.WaitUntil("the list rests", [&] { return scroll.Velocity() == Vector2(); });

    // Zero is the end of the list here, as Row10000 is looked up next.
    scroll.SetNormalizedPosition({0, 0});
    player.Wait(2);
    EXPECT_THAT(player.TextOf("Row10000"), testing::HasSubstr("10000"));
    player.Look("end");
    // Pulled past its end, it comes back.
    y = scroll.Content()->AnchoredPosition().y;
    player.Drag("Row9996", {0, 200});
    // The pull must show while it lasts: more than 5 units past the end, and a second later within
    // half a unit of where it was.
    EXPECT_GT(scroll.Content()->AnchoredPosition().y, y + 5);
    player.WaitSeconds(1);
    EXPECT_NEAR(scroll.Content()->AnchoredPosition().y, y, 0.5);
    EXPECT_LT(content.ChildCount(), 15);
}

/// Only what has changed is built again, and nothing may be forgotten.
TEST(WidgetsPlayTest, APictureIsTheSameWhenItIsBuiltAnew) {
    Player player("Widgets");
    Zelk::SavingMark::Instance()->RegisterDisable(true);  // It turns.
    // Both pictures must show the same resting scene, as any movement between them would change
    // bytes. Hence the pause and the wait for the list before the first picture is kept.
    auto expectSame = [&](const char* moment) {
        player.WaitSeconds(1);
        player.WaitUntil("the list rests",
                         [&] { return player.Get<ScrollView>("List").Velocity() == Vector2(); });
        Image kept = player.Look(moment);
        BuildCanvasesAnew();
        player.Wait(2);
        EXPECT_TRUE(std::ranges::equal(kept.Bytes(), player.Look("anew").Bytes())) << moment;
    };
    player.Tap("Choices/Windmill");
    player.Drag("Turning/Way/Knob", {-60, 5});
    player.Drag("Row5", {0, 250}, 6);
    expectSame("after touches");
    player.Tap("Name");
    player.Type("みどりまち\n");
    player.Press(GamepadButton::Right);
    player.Press(GamepadButton::Down);
    expectSame("after a gamepad");
    // Four kinds of change that no input causes: order among siblings, a new parent, transparency
    // and switching off. Each must reach the picture without a full rebuild.
    player.Find("Panel")->GetTransform()->SetSiblingIndex(0);
    player.Find("Choices")->GetTransform()->SetParent(player.Find("Top")->GetTransform());
    player.Get<CanvasGroup>("Hop").SetAlpha(0.3f);
    player.Find("List/Viewport")->SetActive(false);
    expectSame("after changes by code");
}

/// The toy hides what lies behind it and is hidden by what lies before it.
TEST(WidgetsPlayTest, LooksRightOnEveryScreen) {
    // The four sizes cover the 16:9 shape at two scales, a wider screen and a narrower one.
    for (PixelSize screen : {PixelSize{1920, 1080}, {1280, 720}, {2400, 1080}, {1280, 960}}) {
        Player player("Widgets", screen);
        std::string name = std::to_string(screen.width) + "x" + std::to_string(screen.height);
        SCOPED_TRACE(name);
        Image picture = player.Look(name);
        for (const char* control :
             {"Back", "Go", "Choices/House", "Turning", "Spinning", "Name", "Hop", "Row1"})
            EXPECT_TRUE(player.Sees(control)) << control;

        auto shown = [&](const std::string& what, Vector2 beside) {
            // Offsets are given for a screen of 1920 by 1080, and the tighter side sets the scale.
            // For 1280x960 the ratios are 0.67 and 0.89, so 65 units become about 43 pixels.
            float factor = std::min(float(screen.width) / 1920, float(screen.height) / 1080);
            Vector2 place = player.PlaceOf(what) + beside * factor;
            return Color(picture.Pixel(int(place.x), int(place.y)));
        };
        Color disc = Color::Hex(0xF3E2BE), sign = Color::Hex(0xF3DDB4);
        // Adds up the differences of the three channels and ignores alpha. Three differences of
        // 0.03 make 0.09 and still pass; three of 0.05 make 0.15 and do not.
        auto isLike = [](Color a, Color b) {
            return std::abs(a.r - b.r) + std::abs(a.g - b.g) + std::abs(a.b - b.b) < 0.12f;
        };
        // On one side of its middle the disc must be covered by something of another colour, on
        // the other side its own colour must show.
        EXPECT_FALSE(isLike(shown("Disc", {0, 70}), disc));
        EXPECT_TRUE(isLike(shown("Disc", {0, -65}), disc));
        EXPECT_TRUE(isLike(shown("SignPlate", {-180, 0}), sign));
    }
}

}  // namespace
