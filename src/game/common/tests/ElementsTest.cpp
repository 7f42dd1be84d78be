#include "engine/ui/CanvasGroup.h"
#include "engine/ui/controls/ScrollView.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/ScrollElement.h"
#include "game/common/elements/SelectiveChildrenElement.h"
#include "game/common/elements/ToggleButtonElement.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/ui/tests/LibraryUiTest.h"

using namespace Zelk;
using testing::ElementsAre;

namespace {

class ElementsTest : public LibraryUiTest {
protected:
    static float Alpha(std::string_view path) { return CanvasGroup::StateOf(*Find(path)).alpha; }
};

TEST_F(ElementsTest, AToggleShowsWhatItIsAndTellsEachClick) {
    Read(R"(
UI: {+Canvas: , Heart: {rect: centre 0 0 40 40, +ToggleButtonElement: , "On": {rect: fill}, "Off": {rect: fill}}}
)");
    Step(3);
    auto& heart = Get<ToggleButtonElement>("Heart");
    std::vector<bool> told;
    heart.OnChanged().Subscribe(&heart, [&](bool on) { told.push_back(on); });
    auto looks = [&] {
        StepSeconds(0.5);
        return std::pair(Find("Heart/On")->IsActive(), Find("Heart/Off")->IsActive());
    };
    EXPECT_EQ(looks(), std::pair(false, true));

    Tap(Find("Heart"));
    EXPECT_EQ(looks(), std::pair(true, false));
    // A screen that does not let it be switched off hears of every try.
    for (int i = 0; i < 2; i++) {
        Tap(Find("Heart"));
        heart.SetOn(true, false);
        StepSeconds(0.1);
    }
    EXPECT_EQ(looks(), std::pair(true, false));
    EXPECT_THAT(told, ElementsAre(false, true, false, false));

    heart.SetInteractable(false);
    StepSeconds(0.5);
    EXPECT_EQ(Alpha("Heart/On"), 0.5f);
    heart.SetOn(false, false);
    StepSeconds(0.5);
    EXPECT_EQ(Alpha("Heart/Off"), 0.5f);
}

TEST_F(ElementsTest, ACancelButtonWithoutAButtonGetsOneThatFades) {
    Read("UI: {+Canvas: , Back: {rect: centre 0 0 40 40, +TouchArea: , +CancelButtonElement: , Select: {}}}");
    Step(3);
    auto& back = Get<CancelButtonElement>("Back");
    int clicks = 0;
    back.OnClick().Subscribe(&back, [&] { clicks++; });
    Tap(Find("Back"));
    Do(InputPlayer::Press(Key::Escape));
    EXPECT_EQ(clicks, 2);
    back.SetInteractable(false);
    StepSeconds(0.5);
    EXPECT_EQ(Alpha("Back"), 0.5f);
    back.SetInteractable(true);
    StepSeconds(0.5);
    EXPECT_EQ(Alpha("Back"), 1);
    EventSystem::Current()->SetSelected(nullptr);
    EXPECT_FALSE(Find("Back/Select")->IsActive());
    EventSystem::Current()->SetSelected(Find("Back"));
    EXPECT_TRUE(Find("Back/Select")->IsActive());
}

/// An entry with a part of its own.
class Wagon final : public ButtonElement {
public:
    static const Type<Wagon> type;
    Ref<SceneObject> load;
};
const Type<Wagon> Wagon::type{"Wagon", ButtonElement::type, {{"load", &Wagon::load, Bind{"%Load"}}}};

TEST_F(ElementsTest, AListHoldsCopiesOfItsPatternAndSaysWhenItIsEmpty) {
    Read(R"(
UI:
  +Canvas:
  Train:
    rect: centre 0 0 100 40
    +ScrollView: {horizontal: true, vertical: false}
    Viewport:
      rect: fill
      Content: {rect: left 0 0 300 fill, NothingItem: {rect: fill}}
      Item: {rect: left 0 0 30 fill, Load: {}}
)");
    Ref<ScrollElement<Wagon>> train = RequireComponent<ScrollElement<Wagon>>(Find("Train"));
    BindProperties(train.Get());
    auto isEmptyShown = [] { return Find("Train/Viewport/Content/NothingItem")->IsActive(); };
    EXPECT_FALSE(isEmptyShown());
    EXPECT_FALSE(Find("Train/Viewport/Content/Item")->IsActive());
    EXPECT_EQ(&train->ScrollRect()->Viewport(), &Get<RectTransform>("Train/Viewport"));

    Ref<Wagon> first = train->AddItem(), second = train->AddItem();
    EXPECT_EQ(first->load->GetTransform()->Parent(), first->GetTransform());
    EXPECT_THAT(train->GetValues(), ElementsAre(first, second));
    Step(3);
    EXPECT_TRUE(first->GetSceneObject()->IsActive());

    train->ScrollRect()->SetNormalizedPosition({1, 0});
    train->ResetScroll();
    EXPECT_EQ(train->ScrollRect()->NormalizedPosition().x, 0);

    train->RemoveItem(first);
    Step(3);
    EXPECT_FALSE(isEmptyShown());
    Destroy(second->GetSceneObject());  // By somebody else.
    Step(3);
    EXPECT_TRUE(isEmptyShown());
    // New ones take the places of the old in the same frame.
    train->AddItem();
    train->Clear(true);
    EXPECT_TRUE(isEmptyShown());
    Ref<Wagon> last = train->AddItem();
    EXPECT_THAT(train->GetValues(), ElementsAre(last));
    StepSeconds(0.5);
    EXPECT_FALSE(isEmptyShown());
}

TEST_F(ElementsTest, ChildrenAreChosenByNumberAndName) {
    Read(R"(
UI: {+Canvas: , Stars: {+SelectiveChildrenElement: , A: {"On": {}}, B: {"On": {}}, C: {"On": {}}}}
)");
    auto& stars = Get<SelectiveChildrenElement>("Stars");
    auto shown = [](std::string_view part = "") {
        std::string result;
        for (const char* name : {"A", "B", "C"})
            result += Find("Stars/" + std::string(name) + std::string(part))->IsActive() ? name : ".";
        return result;
    };
    stars.SetLessThen(2);
    EXPECT_EQ(shown(), "AB.");
    stars.SetExclusive(2);
    EXPECT_EQ(shown(), "..C");
    stars.SetOn(0, true);
    stars.SetOn(3, true);
    EXPECT_EQ(shown(), "A.C");
    stars.SetExclusive("B");
    EXPECT_EQ(shown(), ".B.");
    stars.SetExclusive(7);
    EXPECT_EQ(shown(), "...");
    stars.SetLessThen_OnOff(1);
    EXPECT_EQ(shown("/On"), "A..");
    stars.SetOn_OnOff(1, true);
    EXPECT_EQ(shown("/On"), "AB.");
    EXPECT_EQ(shown(), "...");
}

}  // namespace
