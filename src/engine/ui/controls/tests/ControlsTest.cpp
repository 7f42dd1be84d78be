/*
 * Tests the controls mostly along the way that a player's input takes. A scene written as text is
 * read, events written as text are played, and the test then looks at states, positions and what
 * subscribers were told. StepSeconds gives animations the time to end before their result is
 * checked. ControlsTest covers the single controls; SelectionTest covers how the selection travels
 * with keys, gamepad and touches. Positions in the events and rectangles in the scenes use the
 * same pixels, so expected values can be worked out from the scene text.
 */
#include "engine/base/Text.h"
#include "engine/base/tests/Allocations.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Plate.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Joystick.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/TextField.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/events/tests/EventTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class ControlsTest : public EventTest {
protected:
    /// The caret stands behind the text.
    TextField& WriteIntoField(const std::string& text) {
        Read(R"(
EventSystem: {+EventSystem: }
UI: {+Canvas: , Name: {use: UI/TextField, rect: bottom-left 0 0 300 80}}
)");
        Step();
        auto& field = Get<TextField>("Name");
        field.SetText(text);
        field.Select();
        // Begins the writing without a key event, so that no typed character gets into the text.
        field.OnSubmit();
        return field;
    }
};

TEST_F(ControlsTest, AButtonShowsItsStateAndWorksWhileItMay) {
    Read(R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  Panel: {rect: fill, +CanvasGroup: , Ok: {use: UI/Button, rect: bottom-left 0 0 200 80}}
)");
    Step();
    auto& button = Get<Button>("Panel/Ok");
    auto& face = Get<RectTransform>("Panel/Ok/Face");
    int clicks = 0;
    Subscription subscription = button.OnClick().Subscribe([&] { clicks++; });
    Play({"touch 0 down 50 40"});
    EXPECT_EQ(button.State(), SelectionState::Pressed);
    // The face sinks and darkens gradually. The checks after this allow for some way still to go,
    // hence the inequalities.
    StepSeconds(0.2f);
    EXPECT_LT(face.AnchoredPosition().y, -3);
    EXPECT_LT(Get<Plate>("Panel/Ok/Face").Tint().r, 0.95f);
    // The button ends at x = 200, so 250 is outside. Coming back before the finger leaves still
    // makes it one click.
    Play({"touch 0 move 250 40"});  // It slides off, and back again.
    EXPECT_NE(button.State(), SelectionState::Pressed);
    Play({"touch 0 move 50 40"});
    Play({"touch 0 up 50 40"});
    EXPECT_EQ(clicks, 1);
    StepSeconds(0.2f);
    EXPECT_EQ(face.AnchoredPosition(), Vector2());

    // The group above the button disables it without touching the button itself.
    Get<CanvasGroup>("Panel").SetInteractable(false);
    EXPECT_EQ(button.State(), SelectionState::Disabled);
    Play({"touch 0 down 50 40"});
    Play({"touch 0 up 50 40"});
    EXPECT_EQ(clicks, 1);
    // Click called from code counts even while the button is disabled; only the player's touches
    // are refused.
    button.Click();
    EXPECT_EQ(clicks, 2);
    auto& whole = Get<CanvasGroup>("Panel/Ok");
    StepSeconds(0.2f);
    EXPECT_LT(whole.Alpha(), 0.6f);
    Get<CanvasGroup>("Panel").SetInteractable(true);
    StepSeconds(0.2f);
    EXPECT_EQ(whole.Alpha(), 1);
    // Others may fade it, whatever the pointer does meanwhile.
    whole.SetAlpha(0.3f);
    // The button is enabled before and after, so the press must leave the alpha alone. Writing it
    // on every change of state would undo a fade that other code runs.
    Play({"touch 0 down 50 40"});
    StepSeconds(0.2f);
    EXPECT_EQ(whole.Alpha(), 0.3f);
}

TEST_F(ControlsTest, OfAGroupOneToggleIsOn) {
    Read(R"(
UI:
  +Canvas:
  Group:
    rect: fill
    +ToggleGroup:
    each: {rect: fill, +Toggle: {group: Group}}
    A: {+Toggle: {isOn: true}}
    B:
    C:
)");
    std::vector<std::string> told;
    std::vector<Subscription> subscriptions;
    for (const char* name : {"A", "B", "C"})
        subscriptions.push_back(
            Get<Toggle>("Group/" + std::string(name)).OnChanged().Subscribe([&, name](bool on) {
                told.push_back(name + std::string(on ? " on" : " off"));
            }));
    Get<Toggle>("Group/B").SetOn(true);
    // The one that goes off tells first. The exchange also empties the list, so that the next
    // check sees only what comes after it.
    EXPECT_THAT(std::exchange(told, {}), ElementsAre("A off", "B on"));
    // B is on already, so this is no change and nobody is told. Putting C on quietly also puts B
    // off quietly.
    Get<Toggle>("Group/B").SetOn(true);
    Get<Toggle>("Group/C").SetOnQuietly(true);
    EXPECT_THAT(told, IsEmpty());
    EXPECT_EQ(Get<ToggleGroup>("Group").Active(), &Get<Toggle>("Group/C"));
    // The last one cannot be put off by hand.
    Get<Toggle>("Group/C").OnSubmit();
    EXPECT_TRUE(Get<Toggle>("Group/C").IsOn());
}

TEST_F(ControlsTest, ASliderFollowsTheFingerWithinItsLimits) {
    Read(R"(
EventSystem: {+EventSystem: }
UI: {+Canvas: , Volume: {rect: bottom-left 0 0 200 40, +TouchArea: , +Slider: {maximum: 10, isWhole: true, value: 3}}}
)");
    Step();
    auto& slider = Get<Slider>("Volume");
    std::vector<float> told;
    Subscription subscription = slider.OnChanged().Subscribe([&](float value) { told.push_back(value); });
    // With 200 pixels for 0 to 10, one step is 20 pixels: 102 gives 5.1 and so 5, 139 gives 6.95
    // and so 7, and 600 stops at the maximum of 10.
    Play({"touch 0 down 102 20"});
    Play({"touch 0 move 139 20"});
    Play({"touch 0 move 600 90"});
    Play({"touch 0 up 600 90"});
    EXPECT_THAT(std::exchange(told, {}), ElementsAre(5, 7, 10));
    // From the first pixel on, and only with the finger that came first.
    Play({"touch 0 down 109 20", "touch 1 down 30 20"});
    Play({"touch 0 move 111 20", "touch 1 move 10 20"});
    Play({"touch 0 up 111 20", "touch 1 up 10 20"});
    EXPECT_THAT(std::exchange(told, {}), ElementsAre(5, 6));
    // The quiet 2 is missing from the list, but the step to the left starts from it and tells 1.
    // Then -4 is held at the lower limit, 0.
    slider.SetValueQuietly(2);
    slider.OnMove(MoveDirection::Left);
    slider.SetValue(-4);
    EXPECT_THAT(told, ElementsAre(1, 0));
}

TEST_F(ControlsTest, AJoystickTakesAThumbThatCameWhileItWasCovered) {
    Read(R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  Stick: {rect: bottom-left 0 0 100 100, +TouchArea: , +Joystick: }
  Other: {rect: bottom-left 100 0 100 100, +TouchArea: , +Button: }
  Curtain: {rect: fill, +TouchArea: , +Button: }
)");
    Step();
    auto& stick = Get<Joystick>("Stick");
    // The curtain is the last child and lies on top, so it gets both fingers, although one is
    // above the stick and one above the button.
    Play({"touch 0 down 50 90", "touch 1 down 150 90"});
    EXPECT_EQ(stick.Direction(), Vector2());
    // Touch 0 does not move or come down again after this; the stick has to find it by itself.
    Find("Curtain")->SetActive(false);
    Step();
    EXPECT_GT(stick.Direction().y, 0.5f) << "also one that rests";
    // Touch 1 goes into the stick's area too, but it came down above the other button, so only
    // touch 0 may steer.
    Play({"touch 0 move 90 50", "touch 1 move 20 50"});
    EXPECT_GT(stick.Direction().x, 0.5f);
    Play({"touch 0 up 90 50"});
    EXPECT_EQ(stick.Direction(), Vector2());
    // What was put elsewhere does not steer.
    Play({"touch 1 move 90 50"});
    EXPECT_EQ(stick.Direction(), Vector2());
}

TEST_F(ControlsTest, ATextFieldIsWrittenAndCorrected) {
    Read(R"(
EventSystem: {+EventSystem: }
UI: {+Canvas: , Name: {use: UI/TextField, rect: bottom-left 0 0 300 80, +TextField: {limit: 6}}}
)");
    Step();
    auto& field = Get<TextField>("Name");
    std::vector<std::string> told;
    Subscription subscription =
        field.OnFinished().Subscribe([&](const std::string& text) { told.push_back(text); });
    Play({"touch 0 down 50 40"});
    Play({"touch 0 up 50 40"});
    ASSERT_TRUE(field.IsWriting() && Input::IsTyping());
    // Each case goes on from the text, caret and held keys of the one before. Two steps left from
    // the end put the caret between the train and あ, so Delete takes あ, and the backspace then
    // takes the whole train, which is two UTF-16 units. With b left, five of the six units are
    // free: 1, 2, the second train and 4 fill them, and 5 is dropped. Shift and Home then select
    // all but b, which x replaces. Control stays down from the A key to the end.
    struct {
        std::initializer_list<const char*> events;
        const char* text;
    } cases[] = {
        {{"typed 🚂あb"}, "🚂あb"},
        {{"key Left down", "key Left up"}, "🚂あb"},
        {{"key Left down", "key Left up"}, "🚂あb"},
        {{"key Delete down", "key Delete up"}, "🚂b"},
        {{"typed \\b"}, "b"},
        {{"typed 12🚃45"}, "12🚃4b"},  // No half letters at the limit.
        {{"key LeftShift down", "key Home down"}, "12🚃4b"},
        {{"key Home up", "key LeftShift up"}, "12🚃4b"},
        {{"typed x"}, "xb"},
        // Everything is cut out and put back twice.
        {{"key LeftControl down", "key A down"}, "xb"},
        {{"key X down"}, ""},
        {{"key V down"}, "xb"},
        {{"key V up"}, "xb"},
        {{"key V down"}, "xbxb"},
    };
    for (const auto& [events, text] : cases) {
        Play(events);
        Step();
        EXPECT_EQ(field.GetText(), text);
        // The label shows just the text here, because nothing is being composed.
        EXPECT_EQ(Get<Text>("Name/Room/Written").GetText(), text);
    }
    // A touch outside the field ends the writing, and that tells the finished text once, not each
    // change on the way.
    Play({"touch 0 down 600 300"});
    Play({"touch 0 up 600 300"});
    EXPECT_FALSE(field.IsWriting() || Input::IsTyping());
    EXPECT_THAT(told, ElementsAre("xbxb"));
}

TEST_F(ControlsTest, ATextFieldOfSeveralLinesShowsWhatIsWritten) {
    Read(R"(
EventSystem: {+EventSystem: }
UI: {+Canvas: , Note: {use: UI/TextField, rect: bottom-left 0 0 300 200, +TextField: {hasLines: true}}}
)");
    Step();
    auto& field = Get<TextField>("Note");
    field.OnSubmit();
    Play({"typed <b>あ</b>\\nいう\\nえおか"});
    // The six kana take three bytes each in the string but are one character each in the layout,
    // which makes the difference of 6 * 2 = 12. The equality holds only if the tags are laid out
    // as typed letters and not read as markup.
    EXPECT_EQ(Get<Text>("Note/Room/Written").GetLayout().characters.size(), field.GetText().size() - 12);
    // Up keeps the place in the line as far as it can.
    Play({"key Up down", "key Up up"});
    Step();
    Play({"typed 1"});
    Play({"key Down down", "key Down up"});
    Step();
    // There is no line below the last one; after this press the caret has to stand at the very
    // end, where the 2 goes.
    Play({"key Down down", "key Down up"});
    Step();
    Play({"typed 2"});
    EXPECT_EQ(field.GetText(), "<b>あ</b>\nいう1\nえおか2");
}

TEST_F(ControlsTest, NavigationTakesTheNearestThatMayBeUsed) {
    Read(R"(
EventSystem: {+EventSystem: {firstSelected: A}}
UI:
  +Canvas:
  each: {+Selectable: }
  A: {rect: bottom-left 0 200 100 50}
  B: {rect: bottom-left 200 190 100 50}
  C: {rect: bottom-left 400 200 100 50}
  Wide: {rect: bottom-left 0 50 600 50, +Selectable: {navigation: {mode: Explicit, up: C}}}
)");
    Step();
    // Gives the name of what is selected after the step. Without a neighbour the selection stays,
    // so an unchanged name means that there was nowhere to go.
    auto move = [&](MoveDirection direction) {
        Ref<Selectable> next =
            EventSystem::Current()->Selected()->GetComponent<Selectable>().FindNeighbour(direction);
        if (next) next->Select();
        return EventSystem::Current()->Selected()->Name();
    };
    Get<Selectable>("A").Select();
    // B is 10 pixels lower than A and C is exactly level, but B is nearer and wins.
    EXPECT_EQ(move(MoveDirection::Right), "B");
    EXPECT_EQ(move(MoveDirection::Down), "Wide");
    // Explicit navigation names only a way up, so left leads nowhere, and up leads to C whatever
    // lies nearer.
    EXPECT_EQ(move(MoveDirection::Left), "Wide");
    EXPECT_EQ(move(MoveDirection::Up), "C");
    // B lies between C and A but may not be used, so the step passes over it.
    Get<Selectable>("B").SetInteractable(false);
    EXPECT_EQ(move(MoveDirection::Left), "A");
    // The selection does not stay on an object that is no longer active.
    Find("A")->SetActive(false);
    EXPECT_FALSE(EventSystem::Current()->Selected());
}

TEST_F(ControlsTest, AScrollViewKnowsItsPlace) {
    Read(R"(
UI:
  +Canvas:
  View: {rect: bottom-left 0 0 100 100, +ScrollView: {content: Content}, Content: {rect: top 0 0 fill 500}}
)");
    Step();
    auto& view = Get<ScrollView>("View");
    auto& content = Get<RectTransform>("View/Content");
    // 1 is the top and 0 the bottom.
    EXPECT_EQ(view.NormalizedPosition().y, 1);
    view.SetNormalizedPosition({0, 0.25f});
    // 500 of content in a view of 100 leaves 400 to scroll. At 0.25 from the bottom, three
    // quarters of that lie above: 300.
    EXPECT_FLOAT_EQ(content.AnchoredPosition().y, 300);
    // What has become smaller than the view returns to its top.
    content.SetSize({100, 50});
    StepSeconds(1);
    EXPECT_NEAR(content.AnchoredPosition().y, 0, 0.1f);
    content.SetSize({100, 500});
    view.SetVelocity({0, 1000});
    // At 1000 pixels per second a tenth of a second would give 100; the lower bound leaves room
    // for slowing down.
    StepSeconds(0.1f);
    EXPECT_GT(content.AnchoredPosition().y, 60);
}

/// With the mouse resting over it.
TEST_F(ControlsTest, OfTwoFingersTheLastOneScrolls) {
    Read(R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  List:
    rect: bottom-left 0 0 300 300
    +TouchArea:
    +ScrollView: {content: Content}
    Content: {rect: top 0 0 300 3000}
)");
    Step();
    auto& content = Get<RectTransform>("List/Content");
    Play({"touch 0 down 50 50"});
    Play({"touch 0 move 50 100"});
    Play({"touch 1 down 200 200"});
    Play({"touch 1 move 200 230"});
    // Taken after both fingers have moved, so that both drags are under way and only the following
    // steps are measured.
    float start = content.AnchoredPosition().y;
    // The fingers move 10 in opposite directions. Adding them up would give 0 and following the
    // first would give -10; only the last one's +10 counts.
    Play({"touch 0 move 50 90", "touch 1 move 200 240"});
    EXPECT_EQ(content.AnchoredPosition().y, start + 10);
    // The first finger leaving must not end the drag of the second, which goes on for another 10.
    Play({"touch 0 up 50 90"});
    Play({"touch 1 move 200 250"});
    EXPECT_EQ(content.AnchoredPosition().y, start + 20);
}

/// The finger's events come when they come, in whatever frames there are.
TEST_F(ControlsTest, AFlickGoesAsFarAtAnyFrameRate) {
    Read(R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  List: {rect: fill, +TouchArea: , +ScrollView: {content: Content}, Content: {rect: top 0 0 300 20000}}
)");
    Step();
    auto& view = Get<ScrollView>("List");
    auto& content = Get<RectTransform>("List/Content");
    // Plays one flick at the given frame rate and returns how far the content went, dragging
    // included. start shifts the finger's events against the frames, by up to one frame in the
    // loop further down.
    auto flick = [&](int framesPerSecond, double start) {
        content.SetAnchoredPosition({0, 5000});
        view.SetVelocity({});
        int done = 0;  // 240 pixels in 96 milliseconds, then the finger leaves.
        for (double now = 0; now < 3; now += 1.0 / framesPerSecond) {
            // Sends all the events whose time has passed, which come every 8 milliseconds. At 60
            // frames per second that is about two for a frame, at 15 about eight, so the speed has
            // to come out alike from very different portions.
            for (; done <= 12 && start + done * 0.008 < now; done++) {
                const char* what = done == 0 ? "down" : done == 12 ? "up" : "move";
                Input::Send(
                    InputEvent::FromText(Format("touch 0 {0} 100 {1}", what, 20 + std::min(done, 11) * 20)));
            }
            // The clock is moved by hand, since the length of a frame is what this test varies.
            clock.Advance(1.0 / framesPerSecond);
            FrameLoop::Step();
            // It never lags behind the finger.
            if (view.IsDragging())
                EXPECT_NEAR(content.AnchoredPosition().y, 5000 + Input::Touches()[0].position.y - 20, 0.01f);
        }
        return content.AnchoredPosition().y - 5000;
    };
    float usual = flick(60, 0);
    // The finger itself covers little more than 200 pixels, so most of the way has to come from
    // the throw.
    EXPECT_GT(usual, 800);
    for (int framesPerSecond : {60, 30, 15})
        for (double start = 0; start < 1.0 / framesPerSecond; start += 0.004)
            EXPECT_NEAR(flick(framesPerSecond, start) / usual, 1, 0.6) << framesPerSecond << " " << start;

    // A finger that has come to rest throws nothing.
    content.SetAnchoredPosition({0, 5000});
    Play({"touch 0 down 100 20"});
    Play({"touch 0 move 100 200"});
    // The pause takes away the speed of the quick move before it. What remains is the drag itself,
    // 200 - 20 = 180 pixels.
    StepSeconds(0.25f);
    Play({"touch 0 up 100 200"});
    StepSeconds(0.5f);
    EXPECT_NEAR(content.AnchoredPosition().y, 5180, 2);
}

TEST_F(ControlsTest, ATextFieldShowsWhatAnInputMethodComposes) {
    TextField& field = WriteIntoField("ab");
    // Puts the caret between a and b, so that it can be seen where the composed text goes.
    Play({"key Left down", "key Left up"});
    Step();
    auto compose = [&](std::initializer_list<const char*> events) {
        Play(events);
        return Get<Text>("Name/Room/Written").GetText();
    };
    // The label shows the composed text at the caret, while GetText must still be "ab", as is
    // checked below.
    EXPECT_EQ(compose({"composing 2 0 みど"}), "aみどb");
    // Its keys are for looking through the suggestions.
    EXPECT_EQ(compose({"composing 0 1 緑り", "key Left down", "key Escape down"}), "a緑りb");
    EXPECT_EQ(compose({"key Left up", "key Escape up"}), "a緑りb");
    EXPECT_EQ(field.GetText(), "ab");
    // The input method hands over its result as typed text and then clears the composition. Only
    // now does the field's own text change.
    EXPECT_EQ(compose({"typed 緑", "composing 0 0 "}), "a緑b");
    EXPECT_EQ(field.GetText(), "a緑b");
    // A touch elsewhere keeps what can be read.
    EXPECT_EQ(compose({"composing 1 0 🚂"}), "a緑🚂b");
    // The finger's coming down is enough to end the writing; no release is played.
    Play({"touch 0 down 600 300"});
    EXPECT_FALSE(field.IsWriting());
    EXPECT_EQ(field.GetText(), "a緑🚂b");
}

TEST_F(ControlsTest, AFingerSelectsNothingWhileAnInputMethodComposes) {
    TextField& field = WriteIntoField("ab");
    // Right of the two letters but within the field, so the caret stays behind b.
    Play({"touch 0 down 250 40"});
    Play({"composing 2 0 みど"});
    // At 5 the finger is near the start of the text. If the drag selected from there, the typed
    // letter would replace "ab" or stand before it.
    Play({"touch 0 move 5 40"});
    Play({"typed 緑", "composing 0 0 "});
    EXPECT_EQ(field.GetText(), "ab緑");
}

// The children of the page are listed in another order than they lie on the screen, where First,
// Middle and Last go from left to right and Name is below First. Tests can so tell order by place
// from order by hierarchy. The dialog's buttons have triggers of their own, but for another event
// than Cancel, which therefore has to pass them and reach the dialog.
constexpr const char* pageAndDialog = R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  Page:
    rect: fill
    each: {use: UI/Button}
    Last: {rect: bottom-left 400 200 200 80}
    First: {rect: bottom-left 0 200 200 80}
    Middle: {rect: bottom-left 200 200 200 80}
    Name: {use: UI/TextField, rect: bottom-left 0 100 200 80}
  Dialog:
    active: false
    rect: fill
    +TouchArea:
    +EventTrigger: {entries: [{event: Cancel}]}
    each: {use: UI/Button, +EventTrigger: {entries: [{event: PointerEnter}]}}
    Yes: {rect: bottom-left 100 10 200 80}
    No: {rect: bottom-left 300 10 200 80}
)";

/// For a player who changes between touch, gamepad and keys.
class SelectionTest : public EventTest {
protected:
    void Begin(const std::string& scene) {
        Read(scene);
        Play({"gamepad 0 connect Pad"});
    }

    /// Whose ring is seen, when the event system has the same one selected.
    static std::string Selected() {
        Ref<SceneObject> selected = EventSystem::Current()->Selected();
        if (!selected) return "";
        // Parentheses mark one that is selected but does not look it, so a plain name in a test
        // checks both at once.
        bool isShown = selected->GetComponent<Selectable>().State() == SelectionState::Selected;
        return isShown ? selected->Name() : "(" + selected->Name() + ")";
    }
    std::string Press(const std::string& control) {
        Play({(control + " down").c_str()});
        Play({(control + " up").c_str()});
        StepSeconds(0.2f);  // A pressed button looks pressed for a moment.
        return Selected();
    }
    void Tap(const char* place) {
        Play({("touch 0 down " + std::string(place)).c_str()});
        Play({("touch 0 up " + std::string(place)).c_str()});
    }
};

TEST_F(SelectionTest, ComesBackWithTheNextPress) {
    Begin(pageAndDialog);
    // With nothing selected, the first press only selects and does not click. First is chosen,
    // although Last comes first in the scene.
    EXPECT_EQ(Press("gamepad 0 A"), "First");
    EXPECT_EQ(Press("gamepad 0 Right"), "Middle");
    EXPECT_EQ(Press("key Right"), "Last");

    // A dialog covers the page. What lies below it is neither pressed nor reached.
    int clicks = 0;
    Subscription subscription = Get<Button>("Page/Last").OnClick().Subscribe([&] { clicks++; });
    Find("Dialog")->SetActive(true);
    Step();
    // Last was selected and is now covered. The press goes to the dialog and does not click Last,
    // which the counter confirms.
    EXPECT_EQ(Press("gamepad 0 A"), "Yes");
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(Press("gamepad 0 Right"), "No");
    // The page's buttons lie above No but are covered, so there is no step up.
    EXPECT_EQ(Press("gamepad 0 Up"), "No");
    Find("Dialog")->SetActive(false);
    EXPECT_EQ(Selected(), "");
    // The press brings back Last, where the page was left, and does not yet step to its left
    // neighbour.
    EXPECT_EQ(Press("gamepad 0 Left"), "Last");

    // After touches nothing lights up by itself.
    Find("Dialog")->SetActive(true);
    // Hits Yes. From here on the player counts as one who touches, so destroying the dialog must
    // not light up a button of the page.
    Tap("150 50");
    DestroyNow(Find("Dialog"));
    StepSeconds(0.2f);
    EXPECT_EQ(Selected(), "");
    EXPECT_EQ(Press("gamepad 0 Down"), "Last");
    // An empty place of the page: a touch that hits no control also takes the selection away.
    Tap("300 20");
    EXPECT_EQ(Selected(), "");
    EXPECT_EQ(Press("gamepad 0 B"), "Last");

    // One that cannot be used any more is still a place to go on from.
    Press("gamepad 0 Left");
    // Middle is selected at this moment. The next step still starts from its place and reaches
    // First.
    Get<Button>("Page/Middle").SetInteractable(false);
    EXPECT_EQ(Press("gamepad 0 Left"), "First");

    // Code can keep it clear.
    for (int i = 0; i < 5; i++) {
        EventSystem::Current()->SetSelected(nullptr);
        // Without the clearing just before, such a press would bring the selection back, as in the
        // steps above.
        Play({i % 2 ? "gamepad 0 A down" : "gamepad 0 A up"});
        EXPECT_EQ(Selected(), "");
    }
}

TEST_F(SelectionTest, CancelClimbsToTheNearestThatWantsIt) {
    Begin(pageAndDialog);
    Find("Dialog")->SetActive(true);
    Step();
    int cancels = 0;
    Get<EventTrigger>("Dialog").Add(EventTrigger::Kind::Cancel, [&] { cancels++; });
    Press("gamepad 0 B");  // Also when nothing was selected.
    EXPECT_EQ(cancels, 1);
    Press("gamepad 0 Right");
    // The selected button does not handle Cancel, so it climbs to the dialog, which does.
    Press("gamepad 0 B");
    EXPECT_EQ(cancels, 2);
    Find("Page")->GetTransform()->SetAsLastSibling();
    Find("Page/Name")->GetTransform()->SetParent(Find("Dialog")->GetTransform());
    auto& name = Get<TextField>("Dialog/Name");
    name.Select();
    name.BeginWriting();
    // While it is being written, the field wants Cancel for itself. It lies within the dialog now,
    // so the unchanged count shows that the event stops at the field.
    Press("gamepad 0 B");
    EXPECT_FALSE(name.IsWriting());
    EXPECT_EQ(cancels, 2);
}

TEST_F(SelectionTest, TabReadsTheControls) {
    Begin(pageAndDialog);
    // Row by row from the top, each from left to right. Reaching a text field by Tab also begins
    // the writing.
    for (const char* name : {"First", "Middle", "Last", "Name"}) EXPECT_EQ(Press("key Tab"), name);
    auto& name = Get<TextField>("Page/Name");
    EXPECT_TRUE(name.IsWriting());
    // After the last control it starts again at the first, and leaving the field ends its writing.
    EXPECT_EQ(Press("key Tab"), "First");
    EXPECT_FALSE(name.IsWriting());
    // With Shift it goes backwards, from First round to Name. Shift is let go before Tab, which
    // must not count as another step.
    Play({"key LeftShift down", "key Tab down"});
    Play({"key LeftShift up"});
    Play({"key Tab up"});
    EXPECT_EQ(Selected(), "Name");
    // The key that ends a text does not begin the next one.
    Play({"key Enter down", "typed \\n"});
    StepSeconds(0.5f);
    Play({"key Enter up"});
    EXPECT_FALSE(name.IsWriting());
    EXPECT_EQ(Press("key Enter"), "Name");
    EXPECT_TRUE(name.IsWriting());
}

/// Below the list's lower edge lie more rows, and a button that can be seen.
TEST_F(SelectionTest, StepsPreferWhatIsInView) {
    Begin(R"(
EventSystem: {+EventSystem: {firstSelected: Beside}}
UI:
  +Canvas:
  each: {use: UI/Button}
  Beside: {rect: bottom-left 0 60 100 40}
  Below: {rect: bottom-left 200 0 100 40}
  List:
    use: UI/ScrollView
    rect: bottom-left 200 100 200 200
    Viewport:
      Content:
        rect: top 0 0 fill 500
        each: {use: UI/Button, rect: top 0 0 fill 80}
        Row1:
        Row2: {rect: top 0 100 fill 80}
        Row3: {rect: top 0 200 fill 80}
        Row4: {rect: top 0 300 fill 80}
)");
    // The first press only selects what the event system names as its first.
    EXPECT_EQ(Press("key Up"), "Beside");
    // Row3 is level with Beside but lies below the list's lower edge, out of sight; Row2 is the
    // nearest row that can be seen.
    EXPECT_EQ(Press("key Right"), "Row2");
    // Within the list it scrolls.
    EXPECT_EQ(Press("key Down"), "Row3");
    // Row3 ends 280 below the content's top and the list shows 200, so about 80 have to be
    // scrolled. The bound allows for a movement that has not quite ended.
    EXPECT_GT(Get<ScrollView>("List").Content()->AnchoredPosition().y, 70);
    EXPECT_EQ(Press("key Down"), "Row4");
    // Row4 is the last row, so only now does the step leave the list.
    EXPECT_EQ(Press("key Down"), "Below");

    // A finger has scrolled the row away since it was selected. What is seen is what a press takes.
    Get<Button>("List/Viewport/Content/Row4").Select();
    // An empty place; the touch puts the selection out, and scrolling to the top then moves Row4
    // out of sight.
    Tap("620 20");
    Get<ScrollView>("List").SetNormalizedPosition({0, 1});
    StepSeconds(0.2f);
    EXPECT_EQ(Press("key Enter"), "Row2");

    // Below a dialog nothing is scrolled.
    Read(R"(
UI:
  +Canvas: {order: 5}
  Cover: {rect: fill, +TouchArea: }
  Answer: {use: UI/Button, rect: bottom-left 200 0 200 80}
)");
    // This scene brings no event system and uses the one from before. The list is still there
    // under the cover, and no key may reach or scroll it.
    Get<Button>("Answer").Select();
    for (const char* key : {"key Up", "key Left", "key Down"}) EXPECT_EQ(Press(key), "Answer");
}

TEST_F(SelectionTest, WhoNeedsTheArrowKeysLeavesTheTabKeyAndTheCross) {
    Begin(pageAndDialog);
    ASSERT_EQ(Press("key Right"), "First");
    auto pressAsWalker = [this](const char* key) {
        for (std::string event : {" down", " up"}) {
            // Said again before each event, because it holds only for a short while: the last
            // check presses an arrow key without it, and that steps again.
            EventSystem::Current()->LeaveArrowKeys();
            Input::Send(InputEvent::FromText(key + event));
            Step();
        }
        return Selected();
    };
    EXPECT_EQ(pressAsWalker("key Right"), "First");
    EXPECT_EQ(pressAsWalker("key Tab"), "Middle");
    EXPECT_EQ(pressAsWalker("gamepad 0 Right"), "Last");
    EXPECT_EQ(Press("key Left"), "Middle");
}

TEST_F(ControlsTest, AStillScreenAllocatesNothing) {
    std::string text = "EventSystem: {+EventSystem: }\nUI:\n  +Canvas:\n  each: {use: UI/Button}\n";
    for (int i = 0; i < 100; i++)
        text += "  B" + std::to_string(i) + ": {rect: bottom-left " + std::to_string(i) +
                " 0 200 80, text: Go}\n";
    Read(text);
    Play({"mouse move 50 40"});
    // Lets the button under the mouse finish its change of look, which would otherwise fall into
    // the counted frames.
    StepSeconds(0.2f);
    FrameLoop::SetRenderInterval(1000);  // Graphics drivers do as they like.
    Step();
    // Counts from here on, after a first quiet step, so that what is set up only once is left out.
    Allocations allocations;
    for (int i = 0; i < 5; i++) {
        Step();
        // Called directly, so that the canvases' own work is counted although rendering is put
        // off.
        Canvas::UpdateAll();
    }
    EXPECT_EQ(allocations.Count(), 0);
    // The interval belongs to the frame loop and outlives this test, so the later ones need it
    // back.
    FrameLoop::SetRenderInterval(1);
}

}  // namespace
}  // namespace Engine
