/*
 * Plays the movable parts of the interface with real touches: turntable, circle, nested scroll
 * views, frames around objects of the scene and windows that open and close. Each test reads its
 * scene as text, sends touch events or calls the component, steps until movements have ended and
 * then compares places. Most positions are anchored ones taken through PlaceOf, while frames are
 * compared by their area on the screen of 192 x 108 pixels.
 */
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/ScreenPicture.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/controls/ScrollView.h"
#include "zelk/app/display/ScreenResolutionManager.h"
#include "zelk/core/changes/TemporaryChange.h"
#include "zelk/ui/lists/ScrollHelpers.h"
#include "zelk/ui/lists/TurntableLayoutGroup.h"
#include "zelk/ui/lists/UIFrame.h"
#include "zelk/ui/lists/WindowPanel.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class PanelsTest : public LibraryUiTest {
protected:
    // The cast to a reference throws if the object has a plain Transform, so a wrong path does not
    // yield a made-up place.
    static RectTransform& RectOf(std::string_view path) {
        return dynamic_cast<RectTransform&>(*Find(path)->GetTransform());
    }
    static Vector2 PlaceOf(std::string_view path) { return RectOf(path).AnchoredPosition(); }
    // The tests play a frame after each event, so that down, moves and up are seen one after
    // another and not all at once.
    static void Send(const std::string& event) { Input::Send(InputEvent::FromText(event)); }
};

TEST_F(PanelsTest, ATurntableAlwaysRestsOnAChild) {
    Read(R"(
UI:
  +Canvas:
  Table:
    rect: bottom-left 40 0 100 100
    +TouchArea:
    +Zelk::TurntableLayoutGroup: {selectedDistance: 40, distance: 30, targetAngle: 90}
    each: {rect: centre 0 0 10 10, +TouchArea: {}}
    A:
    B:
    C:
    D:
    E:
    F:
    G:
)");
    Step(2);
    auto& table = Get<TurntableLayoutGroup>("Table");
    // The selected child stands at selectedDistance in the direction of targetAngle: 40 units at
    // 90 degrees is (0, 40). This is the test for rest used all through.
    EXPECT_LT(Length(PlaceOf("Table/A") - Vector2{0, 40}), 0.01f);
    table.SetIndex(2);
    EXPECT_LT(Length(PlaceOf("Table/C") - Vector2{0, 40}), 0.01f);
    // Without an argument the selection has to stay as it is.
    table.SetAngle();
    EXPECT_EQ(table.SelectedIndex(), 2);

    Tap(Find("Table/D"));
    StepSeconds(2);
    EXPECT_EQ(table.SelectedIndex(), 3);
    EXPECT_LT(Length(PlaceOf("Table/D") - Vector2{0, 40}), 0.01f);

    // Round with the finger.
    Send("touch 0 down 130 20");
    Step();
    // The table's centre is at (90, 50), so the finger goes from (40, -30) to (40, 30) around it,
    // about 74 degrees. A seventh of a circle is 51, so another child must be chosen in the end.
    for (int y : {35, 50, 65, 80}) {
        Send("touch 0 move 130 " + std::to_string(y));
        Step();
    }
    Send("touch 0 up 130 80");
    StepSeconds(3);
    EXPECT_NE(table.SelectedIndex(), 3);
    // The children are named A to G in their order, so the index gives the letter.
    std::string chosen = "Table/" + std::string(1, char('A' + table.SelectedIndex()));
    EXPECT_LT(Length(PlaceOf(chosen) - Vector2{0, 40}), 0.01f);

    // Stopped between two of them, by a move that turns it neither way.
    Send("touch 0 down 130 20");
    Step();
    for (const char* place : {"130 50", "130 80", "120 70"}) {
        Send("touch 0 move " + std::string(place));
        Step();
    }
    // While the finger is down, the table may stand between two children. Only letting go makes it
    // turn on to one of them.
    EXPECT_GT(Length(PlaceOf("Table/" + std::string(1, char('A' + table.SelectedIndex()))) - Vector2{0, 40}),
              1);
    Send("touch 0 up 120 70");
    StepSeconds(3);
    chosen = "Table/" + std::string(1, char('A' + table.SelectedIndex()));
    EXPECT_LT(Length(PlaceOf(chosen) - Vector2{0, 40}), 0.01f);

    // Always the first child, since the others move up. DestroyNow takes effect at once, without
    // which this loop would not end. An empty table must then still stand SetAngle and a few
    // frames.
    while (table.GetTransform()->ChildCount() > 0)
        DestroyNow(table.GetTransform()->Child(0)->GetSceneObject());
    table.SetAngle();
    Step(3);
}

TEST_F(PanelsTest, ChildrenStandOnACircle) {
    Read(R"(
UI:
  +Canvas:
  Circle: {+Zelk::SimpleCircleLayoutGroup: {radius: 10}, A: {rect: fill}, Off: {rect: fill, active: false}, B: {rect: fill}, C: {rect: fill}, D: {rect: fill}}
)");
    Step();
    // Four active children are 90 degrees apart, from the top and against the clock. The inactive
    // one takes no place; if it counted, the steps would be 72 degrees.
    const std::pair<const char*, Vector2> places[] = {
        {"A", {0, 10}}, {"B", {-10, 0}}, {"C", {0, -10}}, {"D", {10, 0}}};
    for (const auto& [name, place] : places)
        EXPECT_LT(Length(PlaceOf("Circle/" + std::string(name)) - place), 0.01f) << name;
}

TEST_F(PanelsTest, AnInnerScrollViewMovesTheOuterOne) {
    Read(R"(
UI:
  +Canvas:
  Outer:
    rect: bottom-left 0 0 100 100
    +ScrollView: {content: List, elastic: false}
    List:
      rect: top 0 0 fill 300
      Inner:
        rect: top 0 0 fill 100
        +TouchArea:
        +ScrollView: {content: Row, horizontal: true, vertical: false, elastic: false}
        +Zelk::InnerScroll:
        Row: {rect: left 0 0 300 fill}
)");
    Step(2);
    // Inner is as high as the outer view, so the finger lands on it and not on the list behind.
    // One slanted drag, 40 to the left and 40 up, has to move the row and the outer list alike.
    // The bounds of 20 leave room for the distance that a drag needs to begin.
    Send("touch 0 down 80 20");
    Step();
    for (int i = 1; i <= 4; i++) {
        Send("touch 0 move " + std::to_string(80 - 10 * i) + " " + std::to_string(20 + 10 * i));
        Step();
    }
    Send("touch 0 up 40 60");
    Step();
    EXPECT_GT(PlaceOf("Outer/List").y, 20);
    EXPECT_LT(PlaceOf("Outer/List/Inner/Row").x, -20);
}

TEST_F(PanelsTest, WhatFitsIntoItsViewLiesAtItsStart) {
    Read(R"(
UI:
  +Canvas:
  View:
    rect: bottom-left 0 0 100 100
    +ScrollView: {content: List}
    List: {rect: top 0 0 fill 300, +Zelk::ScrollRectDisabler: }
)");
    Step(2);
    EXPECT_TRUE(Get<ScrollView>("View").IsEnabled());
    Get<ScrollView>("View").SetNormalizedPosition({0, 0.5f});
    // The list is 200 longer than its view, and half of that is 100.
    EXPECT_EQ(PlaceOf("View/List").y, 100);
    // Sixty fit into a hundred, so the view is switched off, and the list must also leave the
    // place it was scrolled to.
    RectOf("View/List").SetSizeDelta({0, 60});
    Step(2);
    EXPECT_FALSE(Get<ScrollView>("View").IsEnabled());
    EXPECT_EQ(PlaceOf("View/List").y, 0);
}

TEST_F(PanelsTest, AFrameFitsAtEveryScale) {
    // Stands before SetScale because it is given the scale as it was.
    TemporaryChange drawingLess(ScreenPicture::Scale(), &ScreenPicture::SetScale);
    ScreenPicture::SetScale(0.5f);
    for (const char* canvas :
         {"{scaleFactor: 1}", "{scaleFactor: 2}", "{mode: Camera, camera: Eye, scaleFactor: 2}"}) {
        SCOPED_TRACE(canvas);
        Read(
            "Eye: {tag: MainCamera, position: [0, 0, -10], +Camera: {}}\nHouse: {position: [1, 1, 0]}\nUI:\n  +Canvas: " +
            std::string(canvas) + "\n  Frame: {rect: centre 0 0 5 5, +Zelk::UIFrame: {}}\n");
        Step(2);
        Ref<SceneObject> house;
        // What this round adds to the scene, to be destroyed at its end. Otherwise the next round
        // would find the old frame, house and camera beside its own. Other roots, such as the
        // event system, stay.
        std::vector<Ref<SceneObject>> made;
        for (const Ref<SceneObject>& root : Scenes::Active()->Roots()) {
            if (root->Name() == "House") house = root;
            if (root->Name() == "House" || root->Name() == "Eye" || root->Name() == "UI")
                made.push_back(root);
        }
        auto& frame = Get<UIFrame>("Frame");
        // House has no extent of its own, so the frame shows its lower size exactly.
        frame.SetLowerSize({40, 20}, ScreenUnit::Pixel);
        frame.SetTarget(house);
        Step(2);
        Rect bare = frame.ScreenArea();
        EXPECT_NEAR(bare.width, 40, 0.1f);
        EXPECT_NEAR(bare.height, 20, 0.1f);
        EXPECT_GT(bare.Center().x, 96 + 5);
        // The house is as far right as it is up, and so is its picture from the middle of the
        // screen, (96, 54).
        EXPECT_NEAR(bare.Center().x - 96, bare.Center().y - 54, 0.1f);
        // Left 30 and right 20 make a width of 50, more than the lower size of 40, and the larger
        // one counts. The uneven sides move the centre by (20 - 30) / 2 = -5.
        frame.SetPadding({30, 10, 20, 10}, ScreenUnit::Pixel);
        frame.MakeLateUpdateRetarget();
        Step(2);
        EXPECT_NEAR(frame.ScreenArea().width, 50, 0.1f);
        EXPECT_NEAR(frame.ScreenArea().Center().x, bare.Center().x - 5, 0.1f);
        // The margins are left, bottom, right and top. They leave x from 120 to 187 and y from 4
        // to 108 - 90 = 18, hence the height of 14. The width of 28 keeps the two to one of the
        // lower size.
        frame.KeepOnScreen(Vector4{120, 4, 5, 90}, ScreenUnit::Pixel);
        frame.MakeLateUpdateRetarget();
        Step(2);
        EXPECT_NEAR(frame.ScreenArea().x, 120, 0.1f);
        EXPECT_NEAR(frame.ScreenArea().width, 28, 0.1f);
        EXPECT_NEAR(frame.ScreenArea().y, 4, 0.1f);
        EXPECT_NEAR(frame.ScreenArea().height, 14, 0.1f);  // There is no more room.

        // Without a unit they grow with everything on the canvas.
        frame.SetPadding({0, 5, 0, 0});
        frame.SetLowerSize({40, 0});
        frame.KeepOnScreen(Vector4{50, 0, 0, 0});
        frame.MakeLateUpdateRetarget();
        Step(2);
        float scale = frame.GetCanvas()->ScaleFactor();
        // Whichever is further right: the margin or the frame's own left edge, half of 40 units
        // from the target. At scale 1 the centre lies beyond 101 and the edge beyond 81, so the
        // margin of 50 does not matter.
        EXPECT_NEAR(frame.ScreenArea().x, std::max(50 * scale, bare.Center().x - 20 * scale), 0.1f);
        EXPECT_NEAR(frame.ScreenArea().height, 5 * scale, 0.1f);
        for (const Ref<SceneObject>& object : made) DestroyNow(object);
    }
}

TEST_F(PanelsTest, AFrameStaysWhileItsTargetTurnsAndItsRingStaysAroundThat) {
    Read(R"(
Eye: {tag: MainCamera, position: [0, 0, -10], +Camera: {}}
House: {Wall: {model: bench}}
UI:
  +Canvas:
  Frame: {rect: centre 0 0 5 5, +UIFrame: {ring: Ring}, Ring: {rect: fill, +TouchArea: }}
)");
    Step(2);
    auto& frame = Get<UIFrame>("Frame");
    // Asks the frame to look at its target again, and gives it two frames, before the area is
    // read. Without this a turn or a new margin might not show yet.
    auto area = [&](UiComponent& part) {
        frame.MakeLateUpdateRetarget();
        Step(2);
        return part.ScreenArea();
    };
    Ref<Transform> house = Zelk::TryFind("House")->GetTransform();
    frame.SetTargetByMeshBounds(house->GetSceneObject());
    Rect before = area(frame);
    house->SetRotation(Quaternion::Euler({0, 90, 0}));
    EXPECT_LT(area(frame).width, 0.8f * before.width);
    // Turned back first, because IgnoreTurns has to start from the pose in which the first width
    // was measured.
    house->SetRotation({});
    frame.IgnoreTurns();
    house->SetRotation(Quaternion::Euler({0, 90, 0}));
    EXPECT_NEAR(area(frame).width, before.width, 0.1f);
    house->SetPosition({1, 0, 0});
    EXPECT_GT(area(frame).x, before.x + 10) << "it goes along";

    auto& ring = Get<TouchArea>("Frame/Ring");
    // From here on it holds the ring's area. The ring is a child that fills the frame, yet it must
    // stay around the target when the margin pushes the frame to 150.
    before = area(ring);
    frame.KeepOnScreen(Vector4{150, 0, 0, 0});
    EXPECT_NEAR(area(frame).x, 150, 0.1f);
    EXPECT_NEAR(ring.ScreenArea().x, before.x, 0.1f);
    EXPECT_NEAR(ring.ScreenArea().width, before.width, 0.1f);
}

/// From a template, so that it has its parts when it is enabled.
WindowPanel& AddPanel(const Ref<Transform>& parent, const std::string& key) {
    std::string panel = R"(
Panel:
  rect: bottom-left 20 0 100 100
  +Zelk::WindowPanel: {saveDataKey: KEY, expand: RightBottom, button: Button, view: View, shadow: Shadow}
  Shadow: {rect: fill}
  View: {rect: fill, +TouchArea: {}}
  Button: {rect: centre 0 0 20 20, +TouchArea: {}, +Button: {}}
)";
    // The key is put in before the text is parsed. Each test has its own, so that what one window
    // saves does not decide how the other one starts.
    Ref<SceneObject> pattern = SceneFile::ReadTemplate(ReadYaml(ReplaceAll(panel, "KEY", key), "Panel.yaml"));
    Ref<SceneObject> copy = Instantiate(pattern, parent);
    // Tests look for the path Layer/Panel, whatever name the copy was given.
    copy->SetName("Panel");
    return copy->GetComponent<WindowPanel>();
}

TEST_F(PanelsTest, AWindowRemembersWhetherItIsOpen) {
    Read("UI: {+Canvas: {}, Layer: {rect: fill}}");
    WindowPanel& panel = AddPanel(Find("Layer")->GetTransform(), "PanelsTest");
    Step();
    // The window opens by itself, but only after some time, so one frame is too early.
    EXPECT_FALSE(panel.IsOpen());
    StepSeconds(1);
    EXPECT_TRUE(panel.IsOpen());
    EXPECT_LT(Length(PlaceOf("Layer/Panel/Button") - Vector2{-30, 30}), 0.01f);

    Vector2 home = PlaceOf("Layer/Panel");
    // This point is on the view and clear of the button, which now covers about 30 to 50 by 70 to
    // 90. The drag therefore moves the window instead of pressing the button.
    Send("touch 0 down 60 20");
    Step();
    for (int x : {95, 115, 125}) {
        Send("touch 0 move " + std::to_string(x) + " 20");
        Step();
    }
    Send("touch 0 up 125 20");
    Step();
    EXPECT_GT(PlaceOf("Layer/Panel").x, home.x + 15);

    Tap(Find("Layer/Panel/Button"));
    StepSeconds(1);
    EXPECT_FALSE(panel.IsOpen());
    // Closing also undoes the drag: the window is back exactly where it was.
    EXPECT_EQ(PlaceOf("Layer/Panel"), home);
    // Enabling it again makes it start anew. It would open by itself as at first, had it not
    // remembered that it was closed.
    Find("Layer/Panel")->SetActive(false);
    Find("Layer/Panel")->SetActive(true);
    StepSeconds(1);
    EXPECT_FALSE(panel.IsOpen());
    // Code may open it before layouts have come to rest.
    Find("Layer/Panel")->SetActive(false);
    Find("Layer/Panel")->SetActive(true);
    panel.ExpandPanel(true);
    StepSeconds(1);
    EXPECT_EQ(PlaceOf("Layer/Panel"), home);

    // FloatPanel switches to and fro, so the first call turns floating on and the second off. The
    // setting saved under the key and the shadow must both follow.
    for (bool floats : {true, false}) {
        panel.FloatPanel();
        StepSeconds(0.5);
        EXPECT_EQ(WPanelSettings::GetInstance("PanelsTest")->Floating(), floats);
        EXPECT_EQ(Find("Layer/Panel/Shadow")->IsActive(), floats);
    }
}

TEST_F(PanelsTest, AWindowThatIsOpenedAtOnceOpensWhereItStands) {
    Read("UI: {+Canvas: {}, Layer: {rect: fill}}");
    WindowPanel& panel = AddPanel(Find("Layer")->GetTransform(), "PanelsTestAtOnce");
    // Read before any frame has been played, and ExpandPanel follows at once, so the window has to
    // find its home without a settled layout.
    Vector2 home = PlaceOf("Layer/Panel");
    for (bool open : {true, false}) {
        panel.ExpandPanel(open);
        StepSeconds(1);
        EXPECT_EQ(panel.IsOpen(), open);
        EXPECT_EQ(PlaceOf("Layer/Panel"), home);
    }
}

}  // namespace
}  // namespace Zelk
