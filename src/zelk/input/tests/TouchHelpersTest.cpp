#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventTrigger.h"
#include "zelk/app/program/LibrarySettings.h"
#include "zelk/input/marks/TouchMarkManager.h"
#include "zelk/input/marks/UIEffectPool.h"
#include "zelk/input/touch/ClickableUtil.h"
#include "zelk/input/touch/DetectingInputManager.h"
#include "zelk/input/touch/ExclusiveSelectableManager.h"
#include "zelk/input/touch/LastTouchPoint.h"
#include "zelk/input/touch/ScreenTouchPanel.h"
#include "zelk/input/touch/TouchPanel.h"
#include "zelk/scene_objects/ids/HierarchyId.h"
#include "zelk/scene_objects/ids/Id.h"
#include "zelk/ui/effects/TouchEffectInputEventManager.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

class TouchHelpersTest : public LibraryUiTest {
protected:
    void TearDown() override {
        LibraryUiTest::TearDown();
        Input::Reset();
    }
    static void Send(const char* event) { Input::Send(InputEvent::FromText(event)); }
};

TEST_F(TouchHelpersTest, KnowsWhatCanBeClickedAndWhere) {
    Read(R"(
UI:
  +Canvas:
  Free: {rect: bottom-left 0 0 50 50, +Picture: , +Button: , Label: {rect: fill, +Picture: }}
  Half: {rect: bottom-left 60 0 50 50, +Picture: , +Button: }
  Hidden: {rect: bottom-left 120 0 50 50, +Picture: , +Button: }
  Heard: {rect: bottom-left 0 60 40 40, +Picture: , +EventTrigger: {entries: [{event: PointerDown}]}}
  Unheard: {rect: bottom-left 50 60 40 40, +Picture: , +EventTrigger: {entries: [{event: PointerEnter}]}}
  Plate: {rect: bottom-left 60 20 110 40, +Picture: }
  Lid: {rect: bottom-left 120 0 50 50, +Picture: }
)");
    Step();
    std::string all, reachable;
    for (const auto& object : ClickableUtil::FindClickableObjects(false)) all += object->Name() + " ";
    for (const auto& object : ClickableUtil::FindClickableObjects(true)) reachable += object->Name() + " ";
    EXPECT_EQ(all, "Free Half Hidden Heard ");
    EXPECT_EQ(reachable, "Free Half Heard ");

    EXPECT_EQ(ClickableUtil::GetClickableInParent(Find("Free/Label")), Find("Free"));
    EXPECT_EQ(ClickableUtil::FindClickablePoint(Find("Half")), (Vector2{85, 10}));
    EXPECT_TRUE(ClickableUtil::IsClickable(Find("Free/Label")));
    EXPECT_TRUE(ClickableUtil::IsClickable(Find("Half")));
    EXPECT_FALSE(ClickableUtil::IsClickable(Find("Hidden")));
    EXPECT_TRUE(ClickableUtil::AnyEnabledSelectable(Find("Free")));
    EXPECT_FALSE(ClickableUtil::AnyEnabledSelectable(Find("Heard")));
    EXPECT_TRUE(ClickableUtil::IsCanvasGroupInteractable(Find("Free")));
    Find("Free")->AddComponent<CanvasGroup>()->SetInteractable(false);
    EXPECT_FALSE(ClickableUtil::IsCanvasGroupInteractable(Find("Free/Label")));
    Find("Free/Label")->AddComponent<CanvasGroup>();
    EXPECT_TRUE(ClickableUtil::IsCanvasGroupInteractable(Find("Free/Label"))) << "the nearest one counts";

    Ref<SceneObject> house = SceneObject::Create("House");
    house->AddComponent<TouchPanel>();
    SceneObject::CreateRect("Sign", house->GetTransform());
    Step();
    EXPECT_EQ(ClickableUtil::FindClickableObjects(false).back(), house);
}

TEST_F(TouchHelpersTest, TheMouseClicksWhereItWasPressed) {
    Read(R"(
UI:
  +Canvas:
  Key: {rect: bottom-left 0 0 50 50, +Picture: , +Button: }
)");
    std::string heard;
    ScreenTouchPanel::Instance();  // Behind everything.
    Ref<DetectingInputManager> mouse = DetectingInputManager::Instance();
    mouse->mouseDown().Subscribe(mouse, [&](Vector2) { heard += "down "; });
    mouse->mouseUp().Subscribe(mouse, [&](Vector2) { heard += "up "; });
    mouse->mouseDownNonClickable().Subscribe(mouse, [&](Vector2) { heard += "beside "; });
    mouse->mouseCllick().Subscribe(mouse, [&](const Ref<SceneObject>& key) { heard += key->Name() + " "; });
    struct Case {
        const char *from, *to, *heard;
    };
    for (const Case& each : {Case{"mouse move 20 20", "mouse move 30 30", "down Key up "},
                             {"mouse move 20 20", "mouse move 90 30", "down up "},
                             {"mouse move 90 30", "mouse move 20 20", "beside down up "}}) {
        heard.clear();
        for (const char* event : {each.from, "mouse Left down", each.to, "mouse Left up"}) {
            Send(event);
            Step();
        }
        EXPECT_EQ(heard, each.heard) << each.from << ", " << each.to;
    }
}

TEST_F(TouchHelpersTest, EffectsAndTheLastPointFollowAllFingers) {
    std::string heard;
    Ref<TouchEffectInputEventManager> manager = TouchEffectInputEventManager::Instance();
    manager->OnTouch().Subscribe(manager, [&](const TouchEffectInputEventManager::Event& event) {
        heard += std::to_string(event.id) + ":" + std::to_string(int(event.push)) + " ";
    });
    Send("touch 0 down 100 100");
    Send("touch 1 down 140 100");
    Step();
    EXPECT_EQ(LastTouchPoint::point, (Vector2{120, 100}));
    Send("touch 0 up 100 100");
    Send("touch 1 cancel");
    Step();
    EXPECT_EQ(heard, "0:1 1:1 0:-1 ");
    Step(10);
    EXPECT_TRUE(LastTouchPoint::point);
    Step();
    EXPECT_FALSE(LastTouchPoint::point);

    heard.clear();
    Send("mouse Left down");
    Step();
    EXPECT_EQ(heard, "10001:1 ");
}

TEST_F(TouchHelpersTest, AMarkLiesBelowEachFinger) {
    Ref<SceneObject>& dot = LibrarySettings::Instance()->marks.touchMark;
    Ref<SceneObject> usual = std::exchange(dot, SceneObject::CreateRect("Dot"));
    dot->GetTransform()->SetLocalPosition({30, 40, 0});
    TouchMarkManager::Instance();
    std::swap(dot, usual);
    auto marks = [this](int frames) {
        Step(frames);
        std::string seen;
        for (const Ref<CanvasGroup>& mark : Scenes::FindAll<CanvasGroup>())
            seen += Format("{0} {1} {2}, ", mark->GetSceneObject()->Name(), mark->Alpha(),
                           mark->GetRect().AnchoredPosition().x);
        return seen;
    };
    Send("touch 0 down 100 50");
    EXPECT_EQ(marks(20), "TouchMark 1 1000, ");
    Ref<SceneObject> mark = Scenes::FindAll<CanvasGroup>().at(0)->GetSceneObject();
    EXPECT_EQ(mark->GetTransform()->Children().at(0)->LocalPosition(), Vector3());
    Send("touch 1 down 20 50");
    EXPECT_EQ(marks(20), "TouchMark 1 1000, TouchMark 1 200, ");
    Send("touch 0 up 100 50");
    Send("touch 1 up 20 50");
    EXPECT_EQ(marks(20), "");
    Send("touch 1 down 30 50");
    EXPECT_EQ(marks(20), "TouchMark 1 300, ");
}

TEST_F(TouchHelpersTest, ThingsAreFoundByTheirIdsFromAnywhereOrBelowOne) {
    Read("UI: {+Canvas: , A: {Inner: {+Picture: , +Button: }}, B: }");
    for (auto [path, key] : {std::pair{"A", "door"}, {"A/Inner", "door"}, {"B", "window"}})
        Find(path)->AddComponent<Id>()->SetKey(key);
    EXPECT_EQ(Id::FindId("door"), Find("A"));
    EXPECT_EQ(Id::FindId<Button>("door"), Find("A/Inner")->TryGetComponent<Button>());
    EXPECT_EQ(Id::FindId(Find("A/Inner"), "door"), Find("A/Inner"));
    EXPECT_EQ(Id::FindIdsNonAlloc("door")->size(), 2u);
    EXPECT_FALSE(Id::FindId(Find("B"), "door"));
    EXPECT_FALSE(Id::FindId("roof"));
    DestroyNow(Find("A"));
    EXPECT_FALSE(Id::FindId("door"));
}

TEST_F(TouchHelpersTest, PlacesInTheSceneHaveNames) {
    Read("UI: {+Canvas: , Panel: {Button: }}");
    EXPECT_EQ(HierarchyId::GetHierarchyId(*Find("Panel/Button")->GetTransform()), "UI2Panel1Button0");
    EXPECT_EQ(HierarchyCacheHolder::GetComplexValue(Find("Panel/Button")), "UI2/Panel1/Button0");
    EXPECT_EQ(HierarchyCacheHolder::GetSimpleValue(Find("Panel/Button")), "UI/Panel/Button");
    Ref<HierarchyId> id = Find("Panel")->AddComponent<HierarchyId>();
    EXPECT_EQ(id->Value(), "UI1Panel0");
    Find("Panel")->SetName("Other");
    EXPECT_EQ(id->Value(), "UI1Panel0");
}

TEST_F(TouchHelpersTest, OnePressMayKeepAllOthersAway) {
    Read("UI: {+Canvas: , A: {+Picture: , +Button: }, B: {+Picture: , +Button: {enabled: false}}}");
    ExclusiveSelectableManager::Instance()->Actuate();
    ExclusiveSelectableManager::Instance()->Actuate();
    EXPECT_FALSE(Get<Button>("A").IsEnabled());
    Step();
    EXPECT_TRUE(Get<Button>("A").IsEnabled());
    EXPECT_FALSE(Get<Button>("B").IsEnabled());
}

TEST_F(TouchHelpersTest, EffectsUseTheirObjectsAgain) {
    Ref<UIEffectPool> pool = SceneObject::Create("Pool")->AddComponent<UIEffectPool>();
    int updates = 0;
    auto lastsThree = [&updates](UIEffectPool::Entity&) { return ++updates % 3 != 0; };
    Ref<UIEffectPool::Entity> first = pool->Create(lastsThree);
    first->cgroup->SetInteractable(true);
    EXPECT_TRUE(first->GetSceneObject()->IsActive());
    Step(5);
    EXPECT_EQ(updates, 3);
    EXPECT_FALSE(first->GetSceneObject()->IsActive());
    EXPECT_EQ(pool->Create([](UIEffectPool::Entity&) { return false; }), first);
    EXPECT_FALSE(first->cgroup->IsInteractable());
    EXPECT_FALSE(first->GetSceneObject()->IsActive());
}

}  // namespace
}  // namespace Zelk
