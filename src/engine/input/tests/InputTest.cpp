/*
 * Checks how Input turns a stream of events into the state of single frames. Events are sent as
 * text, wait until the next Step, and are then seen through touches, keys, mouse, wheel, gamepads
 * and motion. Further tests cover the guard against hasty second presses, which depends on the
 * time between frames, and the text form of events, which has to survive reading and writing.
 */
#include "engine/input/Input.h"

#include "engine/base/Errors.h"
#include "engine/base/Text.h"
#include "engine/input/Gamepad.h"
#include "engine/input/Motion.h"
#include "engine/input/tests/InputFixture.h"
#include "engine/scene/SceneObject.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class InputTest : public InputFixture {};

TEST_F(InputTest, ShowsATouchFromItsFirstFrameToItsLast) {
    Send({"touch 0 down 10 20", "touch 1 down 50 60"});
    // Sending alone changes nothing; the events count from the next frame.
    EXPECT_THAT(Input::Touches(), IsEmpty());
    Step();
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("0 Began 10,20", "1 Began 50,60"));
    // Two moves within a frame become one: the touch shows the last place, and delta is the whole
    // way from 10,20 to 15,26, which is 5,6.
    Send({"touch 0 move 12 20", "touch 0 move 15 26"});
    Step();
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("0 Moved 15,26", "1 Stationary 50,60"));
    EXPECT_EQ(Input::Touches()[0].delta, (Vector2{5, 6}));
    // The place of the release counts too: from 15,26 to 20,31 the delta is 5,5. A cancelled touch
    // keeps its last place.
    Send({"touch 0 move 20 30", "touch 0 up 20 31", "touch 1 cancel"});
    Step();
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("0 Ended 20,31", "1 Cancelled 50,60"));
    EXPECT_EQ(Input::Touches()[0].delta, (Vector2{5, 5}));
    // An ended touch is shown for one frame and is gone in the next.
    Step();
    EXPECT_THAT(Input::Touches(), IsEmpty());
}

TEST_F(InputTest, MissesNothingThatIsShorterThanAFrame) {
    // All of this arrives before one frame but is spread over four. The first shows the beginning,
    // the second the end at 90,10, the third the new touch with the key going down, and the fourth
    // the key coming up. The key's events wait behind the touch's, so the order is kept.
    Send({"touch 0 down 10 10", "touch 0 move 90 10", "touch 0 up 90 10", "touch 0 down 7 7",
          "key Escape down", "key Escape up"});
    std::vector<std::string> seen;
    for (int i = 0; i < 4; i++) {
        Step();
        for (const std::string& touch : Show(Input::Touches())) seen.push_back(touch);
        if (Input::WasPressed(Key::Escape)) seen.push_back("pressed");
        if (Input::IsHeld(Key::Escape)) seen.push_back("held");
        if (Input::WasReleased(Key::Escape)) seen.push_back("released");
    }
    EXPECT_THAT(seen, ElementsAre("0 Began 10,10", "0 Ended 90,10", "0 Began 7,7", "pressed", "held",
                                  "0 Stationary 7,7", "released"));
}

TEST_F(InputTest, TheLeftMouseButtonIsATouch) {
    Send({"mouse move 30 40", "mouse Left down", "mouse Right down", "wheel 0 -1", "wheel 0 -2"});
    Step();
    // The mouse has the finger number -1. The right button is held as well but makes no touch.
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("-1 Began 30,40"));
    EXPECT_FALSE(Input::Touches()[0].IsFinger());
    EXPECT_TRUE(Input::WasPressed(MouseButton::Left) && Input::IsHeld(MouseButton::Right));
    // Turns of the wheel within one frame add up, -1 and -2 to -3; a frame without any reads zero
    // again.
    EXPECT_EQ(Input::Wheel(), (Vector2{0, -3}));
    Send({"mouse move 33 44", "mouse Left up"});
    Step();
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("-1 Ended 33,44"));
    EXPECT_TRUE(Input::WasReleased(MouseButton::Left) && !Input::IsHeld(MouseButton::Left));
    EXPECT_EQ(Input::Wheel(), Vector2());
    EXPECT_EQ(Input::MousePosition(), (Vector2{33, 44}));
}

TEST_F(InputTest, LetsGoOfEverythingWhenNothingIsHeardAnyMore) {
    Send({"touch 0 down 1 1", "mouse Left down", "key W down", "gamepad 3 connect Pad", "gamepad 3 A down",
          "gamepad 3 LeftX 1"});
    Step(2);
    Send({"release all"});
    Step();
    // The touches are cancelled, not ended, so nothing takes this for a tap. The mouse has not
    // moved yet and is therefore at 0,0.
    EXPECT_THAT(Show(Input::Touches()), ElementsAre("0 Cancelled 1,1", "-1 Cancelled 0,0"));
    EXPECT_TRUE(Input::WasReleased(Key::W) && Input::WasReleased(MouseButton::Left));
    // The pad stays connected and current; its buttons come up and its stick returns to the
    // middle.
    EXPECT_TRUE(Input::CurrentGamepad()->WasReleased(GamepadButton::A));
    EXPECT_EQ(Input::CurrentGamepad()->LeftStick(), Vector2());
}

/// Each 0.24 s after the one before.
TEST_F(InputTest, OfTwoQuickPressesTheSecondReachesOnlyWhatTheFirstHasReached) {
    Ref<SceneObject> page = SceneObject::Create("Page"), next = SceneObject::Create("Next");
    // An empty reference stands for the way back, which belongs to no object.
    const Ref<SceneObject> wayBack;
    // One press of a case: the control used, the thing it is aimed at, whether it is expected to
    // get there, and whether it goes through TrySubmit instead of TryPress. Moves of the selection
    // name no thing.
    struct Press {
        const char* control;
        Ref<SceneObject> thing = {};
        bool reaches = true;
        bool isSelected = false;
    };
    // Format puts "down" or "up" in place of {0} and 1 or 0 in place of {1}, so one pattern serves
    // for press and release.
    const char *a = "gamepad 0 A {0}", *right = "gamepad 0 Right {0}", *stick = "gamepad 0 LeftX {1}",
               *escape = "key Escape {0}", *here = "touch 0 {0} 100 100", *there = "touch 0 {0} 200 100";
    // In the double click, presses on the next thing come 0.24, 0.48 and 0.72 s after the first.
    // Two are refused and the third arrives, so a refused press does not start the wait anew;
    // otherwise the third would come just 0.24 s after the second and fail as well. Another place,
    // another key or a moved selection lifts the wait at once.
    const struct {
        const char* name;
        std::vector<Press> presses;
    } cases[] = {
        {"the same again", {{a, page}, {a, page}}},
        {"a double click", {{a, page}, {a, next, false}, {a, next, false}, {a, next}}},
        {"a double tap", {{here, page}, {here, next, false}}},
        {"another place", {{here, page}, {there, next}}},
        {"another key", {{a, page}, {escape, wayBack}}},
        {"the selection has moved", {{a, page}, {right}, {a, next}}},
        {"with the stick", {{a, page}, {stick}, {a, next}}},
        {"back and back",
         {{escape, wayBack}, {escape, wayBack, false}, {escape, wayBack, false}, {escape, wayBack}}},
        {"what is selected", {{a, page, true, true}, {a, next, true, true}, {a, page, true, true}}},
        {"what is selected after the way back",
         {{a, wayBack}, {a, next, false, true}, {a, next, false, true}, {a, next, true, true}}},
        {"the way back that is selected", {{a, page}, {a, next, true, true}, {a, wayBack, false}}},
    };
    Send({"gamepad 0 connect Some Controller"});
    for (const auto& [name, presses] : cases) {
        SCOPED_TRACE(name);
        // One second of rest, so that the last press of a case does not hold up the first of the
        // next.
        Step(50);
        for (const auto& [control, thing, reaches, isSelected] : presses) {
            Input::Send(InputEvent::FromText(Format(control, "down", 1)));
            Step();
            // Compares pointers, not texts, which works because the cases hold these very
            // variables.
            bool isMove = control == right || control == stick;
            if (!isMove) EXPECT_EQ(isSelected ? Input::TrySubmit(thing) : Input::TryPress(thing), reaches);
            // What it reaches may lead back, and then asks for that.
            if (isSelected && reaches) EXPECT_TRUE(Input::TryPress(wayBack) && Input::TryPress(thing));
            Input::Send(InputEvent::FromText(Format(control, "up", 0)));
            // With the step of the press itself this makes 12 frames of 0.02 s, the 0.24 s between
            // presses.
            Step(11);
        }
    }
}

TEST_F(InputTest, GamepadsComeAndGoAndTheLastOneUsedIsCurrent) {
    EXPECT_EQ(Input::CurrentGamepad(), nullptr);
    Send({"gamepad 0 connect Some Controller", "gamepad 1 connect DualSense Wireless Controller"});
    Step();
    EXPECT_EQ(Input::CurrentGamepad()->Name(), "Some Controller");
    // So small a push of the stick does not count as use, and pad 0 stays current.
    Send({"gamepad 1 LeftX 0.2"});
    Step();
    EXPECT_EQ(Input::CurrentGamepad()->Id(), 0);
    Send({"gamepad 1 A down"});
    Step();
    // A shared pointer keeps the object alive after the pad is unplugged, so its state can still
    // be asked for below.
    std::shared_ptr<Gamepad> second = Input::CurrentGamepad();
    EXPECT_EQ(second->Id(), 1);
    EXPECT_EQ(second->Kind(), GamepadKind::PlayStation);
    EXPECT_TRUE(second->WasPressed(GamepadButton::A));
    // The button pressed after the disconnection is ignored, and the A that was held is let go.
    Send({"gamepad 1 disconnect", "gamepad 1 B down"});
    Step();
    EXPECT_EQ(Input::CurrentGamepad()->Id(), 0);
    EXPECT_EQ(Input::Gamepads().size(), 1u);
    EXPECT_FALSE(second->IsConnected() || second->IsHeld(GamepadButton::A));
    Send({"gamepad 0 disconnect"});
    Step();
    EXPECT_EQ(Input::CurrentGamepad(), nullptr);
}

TEST_F(InputTest, SticksRestAtZeroAndReachOne) {
    Send({"gamepad 0 connect Pad", "gamepad 0 LeftX 0.1", "gamepad 0 LeftY -0.1", "gamepad 0 RightX -0.7",
          "gamepad 0 RightY 0.7", "gamepad 0 LeftTrigger 0.04", "gamepad 0 RightTrigger 0.97",
          "gamepad 0 Up down", "gamepad 0 Left down"});
    Step();
    const Gamepad& pad = *Input::CurrentGamepad();
    EXPECT_EQ(pad.LeftStick(), Vector2());
    // The push of -0.7 and 0.7 has a length of about 0.99, which counts as full. It is stretched
    // to 1, so each part becomes the root of one half, about 0.707.
    EXPECT_TRUE(AreClose(pad.RightStick(), Vector2{-std::sqrt(0.5f), std::sqrt(0.5f)}));
    EXPECT_EQ(pad.LeftTrigger(), 0);
    EXPECT_EQ(pad.RightTrigger(), 1);
    // Up and left together also give a length of 1, so a diagonal is no faster than a straight
    // direction.
    EXPECT_TRUE(AreClose(pad.Directions(), Vector2{-std::sqrt(0.5f), std::sqrt(0.5f)}));
}

TEST_F(InputTest, EventsReadBackFromTheirText) {
    constexpr const char* lines[] = {
        "touch 3 down 640 360.5",
        "touch 3 move 0.1 1e-07",
        "touch 3 up 1 2",
        "touch 3 cancel",
        "mouse move 5 6",
        "mouse Middle down",
        "mouse Left up",
        "wheel 0.5 -1",
        "key LeftShift down",
        "key Digit0 up",
        "typed  鉄道\\n\\b\\\\n",
        "turn 1 2 3",
        "gamepad 2 connect My Pad",
        "gamepad 2 disconnect",
        "gamepad 2 Start down",
        "acceleration 0 -1 0.25",
        "gamepad 2 RightTrigger 0.5",
        "release all",
    };
    // Reading and writing back must give the same characters, down to numbers such as 1e-07.
    for (const char* line : lines) EXPECT_EQ(InputEvent::FromText(line).ToText(), line);
    // The first space separates and the second is typed. An escaped backslash followed by n stays
    // those two characters and does not become a line break.
    EXPECT_EQ(InputEvent::FromText("typed  鉄道\\n\\b\\\\n").text, " 鉄道\n\b\\n");
    // Values that are missing, left over, negative for a finger or not a number are refused, as is
    // a value of the wrong kind for its control.
    for (const char* line :
         {"", "touch", "touch 0 down 1", "touch 0 down 1 2 3", "touch -1 down 1 2", "touch 0 down 1 nan",
          "key Any down", "gamepad 2 LeftX up", "gamepad 0 A down now"})
        EXPECT_THROW(InputEvent::FromText(line), FormatError) << line;
}

TEST_F(InputTest, TheAttitudeFollowsTheGyroscopeAndGravity) {
    Vector3 up{0, 0, 1};
    // The turn tells that there is a gyroscope, but the attitude stays upright until motion is
    // enabled.
    Send({"turn 0 90 0"});
    Step();
    EXPECT_TRUE(Motion::HasGyroscope());
    EXPECT_TRUE(AreClose(Motion::Attitude() * Vector3::Up(), up));
    Motion::SetEnabled(true);
    // A quarter turn about the upright axis, counter-clockwise from above: the right edge ends where the back
    // was.
    Vector3 back = Motion::Attitude() * Vector3{0, 0, -1};
    // 90 degrees a second for 50 frames of 0.02 s is the quarter turn.
    Send({"turn 0 90 0"});
    Step(50);
    EXPECT_LT(Distance(Motion::Attitude() * Vector3::Right(), back), 0.01f);
    // Laid on its back, whatever the gyroscope says.
    Send({"turn 0 0 0", "acceleration 0 0 -1"});
    // Gravity corrects the attitude little by little, so this takes 8 s of frames.
    Step(400);
    EXPECT_LT(Distance(Motion::Attitude() * Vector3::Forward(), up), 0.01f);
    Motion::SetEnabled(false);
    // Once disabled, it reads as for an upright device, although the last event said 0 0 -1.
    EXPECT_EQ(Motion::Acceleration(), (Vector3{0, -1, 0}));
}

}  // namespace
}  // namespace Engine
