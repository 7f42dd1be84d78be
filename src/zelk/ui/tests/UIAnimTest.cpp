#include "zelk/ui/animations/UIAnim.h"

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Button.h"
#include "zelk/ui/animations/UIAnimUtil.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

/// Things come in and go out within 0.2 seconds, unless told otherwise; that is 12 frames. One more passes
/// before they begin to come.
class UIAnimTest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        StepSeconds(1);  // Nothing moves in the first second of the program.
    }
    static float AlphaOf(const Ref<SceneObject>& object) {
        Ref<CanvasGroup> group = object->TryGetComponent<CanvasGroup>();
        return group ? group->Alpha() : 1;
    }
};

TEST_F(UIAnimTest, EachKindHidesMovesAndComesToRest) {
    struct Case {
        const char* kind;
        Vector2 away;  // On the way, from its place of rest.
        float scale;
        bool isTurned;
    };
    for (const Case& each : {Case{"FadeUIAnim", {}, 1, false},
                             {"{ZoomUIAnim: {paramValue: [0.5, 0.5, 0.5]}}", {}, 0.5f, false},
                             {"{SlideUIAnim: {paramValue: [30, 10, 0]}}", {30, 10}, 1, false},
                             {"{AnchorSlideUIAnim: {paramValue: [30, 10, 0]}}", {-30, 0}, 1, false},
                             {"RotateUIAnim", {}, 1, true}}) {
        SCOPED_TRACE(each.kind);
        Read("UI: {+Canvas: , Card: {active: false, rect: left 20 0 10 10, +UIAnim: {uianimType: " +
             std::string(each.kind) + "}}}");
        Ref<SceneObject> card = Scenes::TryFindFirst<UIAnim>(true)->GetSceneObject();
        RectTransform& rect = card->GetComponent<UIAnim>().GetRect();
        Vector2 home = rect.AnchoredPosition();
        auto expectRest = [&] {
            EXPECT_EQ(AlphaOf(card), 1);
            EXPECT_TRUE(AreClose(rect.AnchoredPosition(), home));
            EXPECT_TRUE(AreClose(rect.LocalScale(), Vector3::One()));
            EXPECT_NEAR(std::abs(rect.LocalRotation().w), 1, 1e-4f);
        };
        auto expectAway = [&] {
            EXPECT_EQ(AlphaOf(card), 0);
            EXPECT_TRUE(AreClose(rect.AnchoredPosition(), home + each.away));
            EXPECT_NEAR(rect.LocalScale().x, each.scale, 1e-4f);
            EXPECT_EQ(std::abs(rect.LocalRotation().w) < 0.1f, each.isTurned);
        };
        // A second time everything is as it was.
        for (int round = 0; round < 2; round++) {
            UIAnimUtil::UIAnimIn(card);
            Step();
            expectAway();
            Step(7);
            EXPECT_GT(AlphaOf(card), 0.1f);
            Step(8);
            expectRest();

            UIAnimUtil::UIAnimOut(card);
            Step(6);
            EXPECT_TRUE(card->IsActive());
            EXPECT_LT(AlphaOf(card), 0.9f);
            StepSeconds(0.2);
            EXPECT_FALSE(card->IsActive());
            expectRest();
        }
        DestroyNow(card->GetTransform()->Parent()->GetSceneObject());
    }
}

TEST_F(UIAnimTest, ChildrenComeOneAfterTheOther) {
    Read(R"(
UI:
  +Canvas:
  Row: {active: false, rect: fill, +RowLayout: , +UIAnim: {type: Children, childrenDelay: 0.1, uianimType: {SlideUIAnim: {paramValue: [0, 50, 0]}}}, each: {rect: centre 0 0 10 10}, A: , B: , C: , D: {active: false}}
)");
    Ref<SceneObject> row = Find("Row");
    int finished = 0;
    row->GetComponent<UIAnim>().AddInFinishCallback([&] { finished++; });
    UIAnimUtil::UIAnimIn(row);
    Step(5);
    auto there = [&] {
        std::string letters;
        for (const char* name : {"Row/A", "Row/B", "Row/C"})
            letters += AlphaOf(Find(name)) == 0 ? '.' : AlphaOf(Find(name)) < 1 ? '-' : 'X';
        return letters;
    };
    EXPECT_EQ(there(), "-..");
    EXPECT_EQ(finished, 0);
    // One that is destroyed on its way does not stop the others.
    DestroyNow(Find("Row/B"));
    StepSeconds(0.2);
    EXPECT_EQ(finished, 1);
    StepSeconds(0.25);
    EXPECT_EQ(AlphaOf(Find("Row/C")), 1);
    // Where the row has put it, not where it was before.
    EXPECT_EQ(Find("Row/C")->GetTransform()->LocalPosition().y,
              Find("Row/A")->GetTransform()->LocalPosition().y);
    UIAnimUtil::UIAnimOut(row);
    Step(3);
    DestroyNow(Find("Row/A"));
    StepSeconds(0.4);
    EXPECT_FALSE(row->IsActive());
}

TEST_F(UIAnimTest, AChildMayGoAtAnyMoment) {
    for (int frame = 0; frame < 16; frame++) {
        SCOPED_TRACE(frame);
        Read(
            "UI: {+Canvas: , Row: {rect: fill, +UIAnim: {type: Children, uianimType: SlideUIAnim}, each: {rect: centre 0 0 9 9}, A: , B: }}");
        Ref<SceneObject> row = Find("Row");
        int finished = 0;
        row->GetComponent<UIAnim>().AddInFinishCallback([&] { finished++; });
        Step(frame);
        DestroyNow(Find("Row/A"));
        StepSeconds(0.4);
        EXPECT_EQ(AlphaOf(Find("Row/B")), 1);
        EXPECT_EQ(finished, 1);
        DestroyNow(row->GetTransform()->Parent()->GetSceneObject());
    }
}

TEST_F(UIAnimTest, WhatGoesCanNoLongerBePressed) {
    Read("UI: {+Canvas: , Panel: {rect: fill, +UIAnim: , Ok: {rect: fill, +Picture: , +Button: }}}");
    Step(20);
    int clicks = 0;
    Get<Button>("Panel/Ok").OnClick().Subscribe(Find("Panel/Ok"), [&] { clicks++; });
    UIAnimUtil::UIAnimOut(Find("Panel"));
    Tap(Find("Panel/Ok"));
    EXPECT_EQ(clicks, 0);
    StepSeconds(0.2);
    UIAnimUtil::UIAnimIn(Find("Panel"));
    Step();
    Tap(Find("Panel/Ok"));
    EXPECT_EQ(clicks, 1);
}

TEST_F(UIAnimTest, HidingAndShowingCanMeetAtAnyMoment) {
    for (int frame = 0; frame < 30; frame++) {
        SCOPED_TRACE(frame);
        Read("UI: {+Canvas: , Panel: {rect: fill, +UIAnim: {uianimType: ZoomUIAnim}, Key: {+UIAnim: }}}");
        Ref<SceneObject> panel = Find("Panel");
        Step(frame);
        UIAnimUtil::UIAnimOut(panel);
        UIAnimUtil::UIAnimOut(panel);
        Step(frame / 2);
        UIAnimUtil::UIAnimIn(panel);
        EXPECT_TRUE(panel->IsActive());
        Step(frame);
        UIAnimUtil::UIAnimFlip(panel);
        Step(frame / 3);
        UIAnimUtil::UIAnimFlip(panel);
        StepSeconds(0.5);
        ASSERT_TRUE(panel->IsActive());
        EXPECT_EQ(AlphaOf(panel), 1);
        EXPECT_EQ(AlphaOf(Find("Panel/Key")), 1);
        EXPECT_TRUE(AreClose(panel->GetTransform()->LocalScale(), Vector3::One()));

        UIAnimUtil::UIAnimOut(panel);
        Step(frame / 2);
        UIAnimUtil::UIAnimOutAndDestroy(panel);
        StepSeconds(0.3);
        EXPECT_FALSE(panel);
        DestroyNow(Scenes::TryFindFirst<Canvas>()->GetSceneObject());
        Step();
    }
    EXPECT_EQ(Tweens::Count(), 0);
}

TEST_F(UIAnimTest, TheWayOutCanBeCalledOffWhereItBegins) {
    Read(
        "UI: {+Canvas: , Panel: {rect: fill, +UIAnim: , Ok: {rect: fill, +Picture: , +Button: , +UIAnim: }}}");
    Step(20);
    Ref<SceneObject> panel = Find("Panel");
    UIAnimUtil::AddOutStartCallback(panel, [panel] { UIAnimUtil::UIAnimIn(panel); });
    UIAnimUtil::UIAnimOut(panel);
    StepSeconds(0.5);
    EXPECT_TRUE(panel->IsActive());
    EXPECT_EQ(AlphaOf(panel), 1);
    EXPECT_EQ(AlphaOf(Find("Panel/Ok")), 1);
    EXPECT_TRUE(Get<Button>("Panel/Ok").IsEnabled());
}

TEST_F(UIAnimTest, WhoWaitsForAPanelHearsOfItEachTime) {
    Read("UI: {+Canvas: , Panel: {rect: fill, +UIAnim: }}");
    Step(20);
    Ref<SceneObject> panel = Find("Panel");
    int came = 0;
    UIAnimUtil::AddInFinishCallback(panel, [&] { came++; });
    EXPECT_EQ(came, 1);
    UIAnimUtil::UIAnimOut(panel);
    Step(20);
    UIAnimUtil::UIAnimIn(panel);
    Step(20);
    EXPECT_EQ(came, 2);
    DestroyNow(panel);
    UIAnimUtil::AddInFinishCallback(panel, [&] { came++; });
    EXPECT_EQ(came, 3);
}

TEST_F(UIAnimTest, WhatIsSwitchedOffOnItsWayOutCanBeSeenTheNextTime) {
    Read(
        "UI: {+Canvas: , Page: {rect: fill, Panel: {rect: fill, +UIAnim: {behaviorType: OUT, uianimType: ZoomUIAnim}}}}");
    Step(20);
    Ref<SceneObject> panel = Find("Page/Panel");
    UIAnimUtil::UIAnimOut(panel);
    Step(6);
    Find("Page")->SetActive(false);
    Find("Page")->SetActive(true);
    EXPECT_FALSE(panel->IsActive());
    UIAnimUtil::UIAnimIn(panel);
    Step(20);
    EXPECT_EQ(AlphaOf(panel), 1);
    EXPECT_TRUE(AreClose(panel->GetTransform()->LocalScale(), Vector3::One()));
}

/// Hides something when the program quits.
class Tidier final : public Object, public ISingletonFinalizable {
public:
    static const Type<Tidier> type;
    Ref<SceneObject> panel;

private:
    void FinalizeInstance() override { EXPECT_NO_THROW(UIAnimUtil::UIAnimOut(panel)); }
};
const Type<Tidier> Tidier::type{"Tidier", Object::type};

TEST_F(UIAnimTest, ThingsMayGoWhenTheProgramQuits) {
    Read("UI: {+Canvas: , Panel: {rect: fill, +UIAnim: , Ok: {rect: fill, +Picture: , +Button: }}}");
    Step(20);
    SingletonUtil::Require<Tidier>()->panel = Find("Panel");
    SingletonUtil::FinishPlayMode();
}

TEST_F(UIAnimTest, ADelayCanBeCalledOff) {
    Read("UI: {+Canvas: , Panel: {rect: fill, +UIAnim: }, Note: {rect: fill, +UIAnim: {autoOut: 0.5}}}");
    Ref<SceneObject> panel = Find("Panel");
    // Also before it has begun to come.
    UIAnimUtil::UIAnimOut(panel, 0.3f);
    UIAnimUtil::UIAnimIn(panel);
    Step(20);
    EXPECT_EQ(AlphaOf(panel), 1);
    UIAnimUtil::UIAnimOutAndDestroy(panel, 0.3f);
    StepSeconds(0.2);
    UIAnimUtil::UIAnimIn(panel);
    EXPECT_EQ(AlphaOf(panel), 1);
    StepSeconds(0.2);
    EXPECT_TRUE(panel->IsActive());
    EXPECT_TRUE(Find("Note")->IsActive());
    UIAnimUtil::UIAnimOut(panel);
    StepSeconds(0.5);
    EXPECT_FALSE(Find("Note")->IsActive());
    // What was called off is forgotten.
    ASSERT_TRUE(panel);
    EXPECT_FALSE(panel->IsActive());
}

TEST_F(UIAnimTest, WhatOnlyComesCanBeCalledBackBeforeItHasBegun) {
    for (int frame = 0; frame < 4; frame++) {
        SCOPED_TRACE(frame);
        Read("UI: {+Canvas: , Panel: {rect: fill, +UIAnim: {behaviorType: IN, uianimType: ZoomUIAnim}}}");
        Ref<SceneObject> panel = Find("Panel");
        Step(frame);
        UIAnimUtil::UIAnimOut(panel, 0.3f);
        Step();
        UIAnimUtil::UIAnimIn(panel);
        Step(20);
        EXPECT_EQ(AlphaOf(panel), 1);
        EXPECT_TRUE(AreClose(panel->GetTransform()->LocalScale(), Vector3::One()));
        DestroyNow(panel->GetTransform()->Parent()->GetSceneObject());
    }
}

}  // namespace
}  // namespace Zelk
