#include "game/common/elements/SlideScrollController.h"

#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/controls/Button.h"
#include "game/common/elements/ButtonElement.h"
#include "zelk/ui/tests/LibraryUiTest.h"

using namespace Zelk;

namespace {

class SlideScrollControllerTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        Read(R"(
UI:
  +Canvas:
  Corner: {active: false, rect: top-left 0 0 9 9, +TouchArea: {}, +Button: {}}
  Slide:
    rect: fill
    +SlideScrollController: {showCount: 3, Gathering: 0.8, ScaleDown: 0.5, ScaleDownRightSlideY: -30}
    Viewport:
      rect: fill
      Content:
        rect: fill
        each: {rect: centre 0 0 30 30, +TouchArea: {}, +Button: {}}
        A: {}
        B: {}
        C: {}
        D: {}
    Indicator: {rect: bottom 0 0 100 10, Content: {rect: fill, Item: {rect: centre 0 0 8 8, +TouchArea: {}, "On": {}}}}
)");
        Step(3);
    }
    static std::string LitDots() {
        std::string lit;
        for (Transform* dot : Find("Slide/Indicator/Content")->GetTransform()->Children())
            if (dot->GetSceneObject()->IsActive())
                lit += dot->TryFindChild("On")->GetSceneObject()->IsActive() ? 'o' : '.';
        return lit;
    }
};

TEST_F(SlideScrollControllerTest, TheMiddleCellIsTheLargest) {
    const Ref<Transform>& middle = Find("Slide/Viewport/Content/A")->GetTransform();
    const Ref<Transform>& right = Find("Slide/Viewport/Content/B")->GetTransform();
    EXPECT_EQ(middle->LocalScale().x, 1);
    EXPECT_EQ(middle->LocalPosition().y, 0);
    // A third of the view away.
    EXPECT_NEAR(right->LocalScale().x, 0.5f + 0.5f / 9, 0.001f);
    EXPECT_NEAR(right->LocalPosition().y, -30 * 8 / 9.f, 0.01f);
    EXPECT_FALSE(Find("Slide/Viewport/Content/C")->IsActive());
    EXPECT_EQ(LitDots(), "o...");
}

TEST_F(SlideScrollControllerTest, AShortRowKeepsToTheMiddle) {
    auto& slide = Get<SlideScrollController>("Slide");
    slide.SetCount(2);
    for (int index : {0, 1}) {
        slide.JumpTo(index);
        EXPECT_LT(Find("Slide/Viewport/Content/A")->GetTransform()->LocalPosition().x, 0);
        EXPECT_GT(Find("Slide/Viewport/Content/B")->GetTransform()->LocalPosition().x, 0);
    }
}

TEST_F(SlideScrollControllerTest, TheStickLeadsFromCellToCell) {
    auto& slide = Get<SlideScrollController>("Slide");
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    Input::Send(InputEvent::FromText("gamepad 0 LeftX 1"));
    Step(2);
    Input::Send(InputEvent::FromText("gamepad 0 LeftX 0"));
    StepSeconds(1);
    EXPECT_EQ(slide.SelectedIndex(), 1);
    EXPECT_EQ(slide.Position(), 1);
    EXPECT_EQ(EventSystem::Current()->Selected(), Find("Slide/Viewport/Content/B"));
    EXPECT_EQ(LitDots(), ".o..");
    // Held, it goes on to the end.
    Input::Send(InputEvent::FromText("gamepad 0 LeftX 1"));
    StepSeconds(2);
    EXPECT_EQ(slide.Position(), 3);
    Input::Send(InputEvent::FromText("gamepad 0 LeftX 0"));
}

TEST_F(SlideScrollControllerTest, KeysTakeUpTheCellThatAFingerHasBroughtToTheMiddle) {
    auto& slide = Get<SlideScrollController>("Slide");
    std::string clicked;
    for (const char* name : {"A", "B", "C"})
        Get<Button>(std::string("Slide/Viewport/Content/") + name)
            .OnClick()
            .Subscribe(&slide, [&clicked, name] { clicked += name; });
    Get<Button>("Slide/Viewport/Content/A").Select();
    Step();
    Tap({190, 1});  // Beside everything.
    slide.JumpTo(1);
    Step(3);
    for (const char* event : {"key Enter down", "key Enter up", "key Enter down", "key Enter up"}) {
        Input::Send(InputEvent::FromText(event));
        Step(3);
    }
    EXPECT_EQ(clicked, "B");
}

TEST_F(SlideScrollControllerTest, SubmitPressesTheCellInTheMiddleOnce) {
    std::string pressed;
    for (const char* name : {"A", "B"})
        Get<Button>("Slide/Viewport/Content/" + std::string(name))
            .OnClick()
            .Subscribe(Find("Slide"), [&, name] { pressed += name; });
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    StepSeconds(0.5);
    Do(InputPlayer::Press(GamepadButton::A));
    EXPECT_EQ(pressed, "A");
    Do(InputPlayer::MoveRightStick({1, 0}, 2));
    StepSeconds(1);
    Do(InputPlayer::Press(GamepadButton::A));
    EXPECT_EQ(pressed, "AB");
}

TEST_F(SlideScrollControllerTest, AGamepadBeginsInTheMiddle) {
    Find("Corner")->SetActive(true);
    Ref<SceneObject> slide = Find("Slide");
    slide->SetActive(false);
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    Step(3);
    EventSystem::Current()->SetSelected(Find("Corner"));
    Step(3);
    ASSERT_EQ(EventSystem::Current()->Selected(), Find("Corner"));
    slide->SetActive(true);
    StepSeconds(0.5);
    EXPECT_EQ(EventSystem::Current()->Selected(), Find("Slide/Viewport/Content/A"));
    // Also when another cell is nearer to where it comes from.
    slide->GetComponent<SlideScrollController>().JumpTo(1);
    EventSystem::Current()->SetSelected(Find("Corner"));
    Step(3);
    Get<Button>("Slide/Viewport/Content/A").Select();
    Step(3);
    EXPECT_EQ(EventSystem::Current()->Selected(), Find("Slide/Viewport/Content/B"));
}

class Photo final : public ButtonElement {
public:
    static const Type<Photo> type;
    Ref<SceneObject> image;
};
const Type<Photo> Photo::type{"Photo", ButtonElement::type, {{"image", &Photo::image, Bind{"%Image"}}}};

TEST_F(SlideScrollControllerTest, CellsAreCopiesOfThePattern) {
    DestroyNow(Find("Slide"));
    Read(R"(
UI:
  +Canvas:
  Photos:
    rect: fill
    +SlideScrollController: {showCount: 3}
    Viewport: {rect: fill, Content: {rect: fill, Item: {rect: centre 0 0 30 30, Image: {}}}}
)");
    for (const Ref<SceneObject>& root : Scenes::Active()->Roots())
        if (Ref<Transform> photos = root->GetTransform()->TryFindChild("Photos")) {
            auto& slide = photos->GetSceneObject()->GetComponent<SlideScrollController>();
            std::vector<int> made;
            slide.Create<Photo>([&](int index, const Ref<Photo>& photo) {
                EXPECT_EQ(photo->image->GetTransform()->Parent(), photo->GetTransform());
                made.push_back(index);
            });
            slide.SetCount(9);
            Step(3);
            EXPECT_THAT(made, testing::ElementsAre(0, 1));
            slide.JumpTo(5);
            EXPECT_THAT(made, testing::UnorderedElementsAre(0, 1, 4, 5, 6));
            int shown = 0;
            for (Transform* cell : Ref<Transform>(photos->TryFindChild("Viewport/Content"))->Children())
                shown += cell->GetSceneObject()->IsActive();
            EXPECT_EQ(shown, 3);
        }
}

}  // namespace
