#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/Touch.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/ui/buttons/UISelectionStateManager.h"
#include "zelk/ui/buttons/UISimpleButton.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/covers/ScreenCover.h"
#include "zelk/ui/effects/TouchEffectInputEventManager.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

constexpr Color32 red{255, 0, 0}, green{0, 255, 0};
/// Between red and blue, a little darker.
constexpr Color32 pressed{120, 0, 120};

class ButtonsTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        TouchEffectInputEventManager::Instance();
        Ref<ColorPalette> palette = New<ColorPalette>();
        palette->dict.Add("Red", {Color(red), Color{0, 0, 1, 1}});
        palette->dict.Add("Green", {Color(green), Color(green)});
        LibrarySettings::Instance()->colorPalette = palette;
    }
    static void Send(const char* event) { Input::Send(InputEvent::FromText(event)); }

    /// A red button of 100 x 100 pixels.
    UISimpleButton& MakeButton() {
        Read(R"(
UI:
  +Canvas:
  Button: {rect: bottom-left 0 0 100 100, +UISimpleFlatImage: {palette: Red}, +UISimpleButton: {ring: Ring}, Ring: {rect: fill 40, +UISimpleFlatImage: {palette: Green}}}
)");
        Step(2);
        return Get<UISimpleButton>("Button");
    }
    /// What shaders are told of the images that move.
    static std::vector<float> Panels() {
        std::vector<float> panels;
        if (const PropertyBlock::Value* table = Graphics::Globals().TryFind("_Zelk_UIPressing"))
            for (std::size_t i = 0; i < table->list.size(); i += 4) panels.push_back(table->list[i] * 512);
        return panels;
    }
};

TEST_F(ButtonsTest, APressSpreadsFromTheFinger) {
    MakeButton();
    auto expect = [](const char* what, Color32 near, Color32 far) {
        for (const auto& [x, color] : {std::pair(5, near), std::pair(95, far)}) {
            Color32 shown = Shown(x, 50);
            EXPECT_NEAR(shown.r, color.r, 2) << what << " " << x;
            EXPECT_NEAR(shown.b, color.b, 2) << what << " " << x;
        }
    };
    expect("at rest", red, red);
    Send("touch 0 down 3 50");
    Step(4);
    expect("just pressed", pressed, red);
    StepSeconds(0.2);
    expect("pressed", pressed, pressed);
    Send("touch 0 up 3 50");
    StepSeconds(0.1);
    expect("still shown as clicked", pressed, pressed);
    StepSeconds(0.4);
    expect("let go", red, red);
    EXPECT_THAT(Panels(), testing::Each(0));
}

TEST_F(ButtonsTest, ColoursGlideFromOneSetToAnother) {
    auto& image = *MakeButton().Bases()[0];
    image.SetPalette("Green");
    Step(4);
    Color32 between = Shown(5, 5);
    EXPECT_GT(between.r, 50);
    EXPECT_GT(between.g, 50);
    StepSeconds(0.2);
    EXPECT_EQ(Shown(5, 5), green);
    EXPECT_THAT(Panels(), testing::Each(0));
    image.SetPalette("Green");
    Step();
    EXPECT_THAT(Panels(), testing::Each(0));
}

TEST_F(ButtonsTest, AButtonThatCannotBeUsedIsFainter) {
    UISimpleButton& button = MakeButton();
    Send("touch 0 down 3 50");
    StepSeconds(0.2);
    button.SetInteractable(false);
    StepSeconds(0.2);
    EXPECT_EQ(Shown(5, 50).r, 204);
    EXPECT_EQ(Shown(5, 50).b, 0);     // It is not pressed any more.
    EXPECT_EQ(Shown(50, 50).r, 204);  // The ring is as invisible as before.
    button.SetInteractable(true);
    Send("touch 0 up 3 50");
    StepSeconds(0.5);
    EXPECT_EQ(Shown(5, 50), red);
    EXPECT_EQ(Shown(50, 50), red);
}

TEST_F(ButtonsTest, ShadersAreToldOfTheFirstEightPanelsThatMove) {
    const Ref<UISelectionStateManager>& states = UISelectionStateManager::Instance();
    for (int panel : {-1, 0}) {
        states->ChangeSelectionState(panel, SelectionState::Pressed);
        states->Click(panel);
        states->ChangePaletteIndex(panel, 1);
    }
    states->ChangeSelectionState(30, SelectionState::Highlighted);
    for (int panel = 11; panel <= 19; panel++) states->ChangeSelectionState(panel, SelectionState::Pressed);
    Step();
    EXPECT_THAT(Panels(), ElementsAre(11, 12, 13, 14, 15, 16, 17, 18));
    states->Delete(12);
    Step();
    EXPECT_THAT(Panels(), ElementsAre(11, 19, 13, 14, 15, 16, 17, 18));
    for (int panel = 11; panel <= 19; panel++)
        states->ChangeSelectionState(panel,
                                     panel == 15 ? SelectionState::Selected : SelectionState::Disabled);
    StepSeconds(0.2);
    EXPECT_THAT(Panels(), ElementsAre(15, 0, 0, 0, 0, 0, 0, 0));
}

TEST_F(ButtonsTest, ClicksCountOnceAndNotBelowACover) {
    Read(R"(
UI:
  +Canvas:
  Left: {rect: bottom-left 0 0 96 108, +RaycastTarget: }
  Right: {rect: bottom-right 0 0 96 108, +RaycastTarget: }
)");
    std::string clicks;
    for (const char* name : {"Left", "Right"})
        UISimpleButtonExt::OnClick(Find(name)).Subscribe(Find(name), [&clicks, name] { clicks += name[0]; });
    EXPECT_TRUE(Find("Left")->TryGetComponent<UISimpleButton>());
    auto expect = [&](const char* what, const char* expected) {
        EXPECT_EQ(std::exchange(clicks, ""), expected) << what;
        StepSeconds(0.1);
    };
    Step();
    Tap(Find("Left"));
    expect("a tap", "L");
    UISimpleButtonExt::Click(Find("Right"));
    UISimpleButtonExt::Click(Find("Right"));
    UISimpleButtonExt::Click(Find("Left"));
    expect("several at once", "R");

    auto cover = ScreenCover::Instance()->Register(0.5f, true);
    UISimpleButtonExt::Click(Find("Left"));
    expect("below a cover", "");
    auto hole = ScreenCover::Instance()->RegisterHole(Find("Left"), true);
    StepSeconds(0.6);
    Tap(Find("Left"));
    UISimpleButtonExt::Click(Find("Right"));
    expect("through a hole", "L");
    UISimpleButtonExt::Click(Find("Left"));
    UISimpleButtonExt::Click(Find("Left"));
    expect("through a hole, several at once", "L");
    hole->Dispose();
    cover->Dispose();

    Ref<TransitionCanvas> change = SceneTransitionManager::Instance()->Execute("");
    Step(5);
    UISimpleButtonExt::Click(Find("Left"));
    expect("during a transition", "");
    for (int i = 0; i < 100 && !change->IsStartedFadein(); i++) Step();
    Step(3);
    Tap(Find("Left"));
    EXPECT_TRUE(change->IsTransitionNow());
    expect("while the new picture fades in", "L");
}

class TouchEffectsTest : public ButtonsTest {
protected:
    void SetUp() override {
        ButtonsTest::SetUp();
        const Ref<TouchEffectInputEventManager>& manager = TouchEffectInputEventManager::Instance();
        manager->OnTouch().Subscribe(manager, [this](const TouchEffectInputEventManager::Event& event) {
            events.push_back(std::to_string(event.id) + " at " + std::to_string(int(event.pos.x)) + " by " +
                             std::to_string(int(std::lround(event.vel.x))) + " " +
                             (event.push > 0   ? "down"
                              : event.push < 0 ? "up"
                                               : ""));
        });
    }
    std::vector<std::string> Take(std::initializer_list<const char*> input) {
        for (const char* event : input) Send(event);
        Step();
        return std::exchange(events, {});
    }
    std::vector<std::string> events;
};

TEST_F(TouchEffectsTest, FingersGoBeforeTheMouse) {
    EXPECT_THAT(Take({"touch 0 down 10 10", "touch 1 down 30 10"}),
                ElementsAre("0 at 10 by 0 down", "1 at 30 by 0 down"));
    EXPECT_EQ(LastTouchPoint::point, (Vector2{20, 10}));
    EXPECT_THAT(Take({"mouse move 50 10", "mouse Left down", "touch 0 move 12 10", "touch 1 up 30 10"}),
                ElementsAre("0 at 12 by 120 ", "1 at 30 by 0 up"));
    EXPECT_THAT(Take({"touch 0 cancel"}), ElementsAre("10001 at 50 by 0 "));
    EXPECT_THAT(Take({"mouse move 53 10"}), ElementsAre("10001 at 53 by 180 "));
    Send("mouse move 60 10");
    FrameLoop::Step();  // Takes no time.
    EXPECT_THAT(std::exchange(events, {}), ElementsAre("10001 at 60 by 0 "));
    EXPECT_THAT(Take({"mouse Left up"}), ElementsAre("10001 at 60 by 0 up"));
    Step(10);
    EXPECT_EQ(LastTouchPoint::point, (Vector2{60, 10}));
    Step();
    EXPECT_EQ(LastTouchPoint::point, std::nullopt);
    EXPECT_TRUE(events.empty());
}

}  // namespace
}  // namespace Zelk
