#include "engine/ui/events/EventSystem.h"

#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "engine/scene/Instantiate.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/events/EventTrigger.h"
#include "engine/ui/events/SendEvent.h"
#include "engine/ui/events/tests/EventTest.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

std::vector<std::string> heard;

void Note(const Component& component, const char* what) {
    heard.push_back(component.GetSceneObject()->Name() + " " + what);
}

class PressNoter final : public Component, public PressHandler, public ClickHandler, public HoverHandler {
public:
    static const Type<PressNoter> type;
    void OnPointerDown(PointerEvent&) override { Note(*this, "down"); }
    void OnPointerUp(PointerEvent&) override { Note(*this, "up"); }
    void OnPointerClick(PointerEvent&) override {
        Note(*this, "click");
        if (onClick) onClick();
    }
    void OnPointerEnter(PointerEvent&) override {
        Note(*this, "enter");
        if (onEnter) onEnter();
    }
    void OnPointerExit(PointerEvent&) override { Note(*this, "exit"); }
    void Ring() { Note(*this, "ring"); }
    Function<void()> onEnter;
    Function<void()> onClick;
    void Fail() { throw InvalidOperationError("broken"); }
};
const Type<PressNoter> PressNoter::type{
    "PressNoter", Component::type, {{"Ring", &PressNoter::Ring}, {"Fail", &PressNoter::Fail}}};

class DragNoter final : public Component, public DragHandler {
public:
    static const Type<DragNoter> type;
    void OnDragPossible(PointerEvent&) override { Note(*this, "may drag"); }
    void OnBeginDrag(PointerEvent&) override { Note(*this, "begins"); }
    void OnDrag(PointerEvent&) override { Note(*this, "drag"); }
    void OnEndDrag(PointerEvent&) override { Note(*this, "ends"); }
};
const Type<DragNoter> DragNoter::type{"DragNoter", Component::type};

/// What fingers touch behind the UI.
class GroundNoter final : public Component, public PressHandler, public DragHandler {
public:
    static const Type<GroundNoter> type;
    void OnPointerDown(PointerEvent&) override {}
    void OnPointerUp(PointerEvent& event) override {
        if (event.mayClick) Note(*this, "touched");
    }
    void OnDrag(PointerEvent&) override {}
};
const Type<GroundNoter> GroundNoter::type{"GroundNoter", Component::type};

class EventSystemTest : public EventTest {
protected:
    EventSystemTest() { heard.clear(); }
    std::vector<std::string> PlayAndHear(std::initializer_list<const char*> lines) {
        Play(lines);
        return std::exchange(heard, {});
    }
    static std::vector<std::string> Under(Vector2 point) {
        std::vector<PointerHit> hits;
        EventSystem::RaycastAll(point, hits);
        std::vector<std::string> names;
        for (const PointerHit& hit : hits) names.push_back(hit.object->Name());
        return names;
    }
};

TEST_F(EventSystemTest, RaysMeetWhatIsDrawnLastFirst) {
    Read(R"(
Camera: {tag: MainCamera, +Camera: {isOrthographic: true}, +WorldRaycaster: }
Box: {position: [0, 0, 50], +BoxCollider: {size: [100, 100, 1]}}
World: {+Canvas: {mode: Camera, camera: Camera, order: 5}, Far: {rect: fill, +TouchArea: }}
Low: {+Canvas: {order: 1}, Below: {rect: fill, +TouchArea: }}
UI:
  +Canvas: {order: 2}
  A: {rect: bottom-left 0 0 100 100, +TouchArea: , Child: {rect: fill 10, +TouchArea: }}
  B: {rect: bottom-left 50 0 100 100, +TouchArea: }
  Off: {rect: fill, +TouchArea: {raycastTarget: false}}
  Open: {rect: fill, +CanvasGroup: {blocksRaycasts: false}, Inner: {rect: fill, +TouchArea: }}
  Window: {rect: bottom-left 200 0 50 50, +RectMask: , Content: {rect: bottom-left 0 0 200 200, +TouchArea: }}
)");
    Step();
    EXPECT_THAT(Under({70, 50}), ElementsAre("B", "Child", "A", "Below", "Far", "Box"));
    EXPECT_THAT(Under({5, 50}), ElementsAre("A", "Below", "Far", "Box"));
    EXPECT_THAT(Under({220, 20}), ElementsAre("Content", "Below", "Far", "Box"));
    EXPECT_THAT(Under({280, 20}), ElementsAre("Below", "Far", "Box"));
    Get<Graphic>("B").SetCulled(true);
    EXPECT_EQ(EventSystem::Raycast({70, 50}).object->Name(), "Child");
    // Before the next frame is drawn.
    SceneObject::CreateRect("New", Find("A")->GetTransform()->Parent())->AddComponent<TouchArea>();
    Get<Graphic>("A").GetSceneObject()->SetActive(false);
    EXPECT_THAT(Under({320, 160}), ElementsAre("New", "Below", "Far", "Box"));
    EXPECT_THAT(Under({70, 50}), ElementsAre("Below", "Far", "Box"));
}

constexpr const char* nested = R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  List:
    rect: bottom-left 0 0 200 200
    +TouchArea:
    +DragNoter:
    Row: {rect: bottom-left 0 0 100 100, +PressNoter: , Label: {rect: fill, +TouchArea: }}
)";

TEST_F(EventSystemTest, APressIsAClickOrADragOfWhatLiesAbove) {
    Read(nested);
    Step();
    EXPECT_THAT(PlayAndHear({"touch 0 down 50 50"}), ElementsAre("Row enter", "Row down", "List may drag"));
    EXPECT_THAT(PlayAndHear({"touch 0 move 55 50"}), IsEmpty());
    EXPECT_THAT(PlayAndHear({"touch 0 up 55 50"}), ElementsAre("Row up", "Row click", "Row exit"));

    // Let go beside it, it was no click.
    PlayAndHear({"touch 0 down 98 50"});
    EXPECT_THAT(PlayAndHear({"touch 0 up 104 50"}), ElementsAre("Row exit", "Row up"));

    PlayAndHear({"touch 0 down 50 50"});
    EXPECT_THAT(PlayAndHear({"touch 0 move 70 50"}), ElementsAre("Row up", "List begins", "List drag"));
    EXPECT_THAT(PlayAndHear({"touch 0 move 90 50"}), ElementsAre("List drag"));
    EXPECT_THAT(PlayAndHear({}), IsEmpty());
    EXPECT_THAT(PlayAndHear({"touch 0 up 90 50"}), ElementsAre("List ends", "Row exit"));

    // A cancelled touch is none, and one that begins over nothing stays without effect.
    PlayAndHear({"touch 0 down 50 50"});
    EXPECT_THAT(PlayAndHear({"touch 0 cancel"}), ElementsAre("Row up", "Row exit"));
    PlayAndHear({"touch 0 down 500 50"});
    EXPECT_THAT(PlayAndHear({"touch 0 up 50 50"}), ElementsAre("Row enter", "Row exit"));
}

TEST_F(EventSystemTest, WhoGoesAwayDuringAPressLeavesNoTrace) {
    Read(nested);
    Step();
    PlayAndHear({"touch 0 down 50 50"});
    DestroyNow(Find("List/Row"));
    PlayAndHear({"touch 0 move 80 50"});
    EXPECT_THAT(PlayAndHear({"touch 0 up 80 50"}), ElementsAre("List ends"));
    PlayAndHear({"touch 0 down 50 50", "touch 1 down 60 50"});
    PlayAndHear({"touch 0 move 80 50"});
    EventSystem::Current()->SetEnabled(false);
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("List ends"));
    EXPECT_FALSE(EventSystem::Current());
    EXPECT_THAT(PlayAndHear({"touch 0 move 90 50"}), IsEmpty());
}

TEST_F(EventSystemTest, WhoGoesAwayWhenTouchedKeepsNobodyFromTheirs) {
    Read(nested);
    Step();
    Get<PressNoter>("List/Row").onEnter = [] { DestroyNow(Find("List/Row")); };
    EXPECT_THAT(PlayAndHear({"touch 0 down 50 50", "touch 1 down 150 50"}),
                ElementsAre("Row enter", "List may drag"));
}

/// As when a button leads to another scene.
TEST_F(EventSystemTest, AClickMayEndTheEventSystem) {
    Read(nested);
    Step();
    Get<PressNoter>("List/Row").onClick = [] { DestroyNow(EventSystem::Current()->GetSceneObject()); };
    PlayAndHear({"touch 0 down 50 50", "touch 1 down 60 50"});
    EXPECT_THAT(PlayAndHear({"touch 0 up 50 50", "touch 1 up 60 50"}),
                ElementsAre("Row up", "Row click", "Row exit", "Row up", "Row exit"));
    EXPECT_THAT(PlayAndHear({"touch 0 down 50 50"}), IsEmpty());
}

TEST_F(EventSystemTest, ADoubleTapNeverMeansWhatTheFirstTapHasBrought) {
    Read(R"(
EventSystem: {+EventSystem: }
UI:
  +Canvas:
  Ground: {rect: fill, +TouchArea: , +GroundNoter: }
  Key: {rect: bottom-left 0 0 200 60, +TouchArea: , +PressNoter: }
  Other: {rect: bottom-left 0 0 60 60, +TouchArea: , +PressNoter: }
)");
    Step();
    Ref<SceneObject> key = Find("Key"), other = Find("Other");
    auto tap = [&](const char* place) {
        std::string where(place);
        Play({("touch 0 down " + where).c_str()});
        std::vector<std::string> news = PlayAndHear({("touch 0 up " + where).c_str()});
        std::erase_if(news, [](const std::string& text) {
            return !text.ends_with("click") && !text.ends_with("touched");
        });
        return news;
    };
    auto turnInto = [&](bool hasKey, bool hasOther) {
        return [=] {
            key->SetActive(hasKey);
            other->SetActive(hasOther);
        };
    };
    const struct {
        const char* name;
        bool hasKey, hasOther;
        const char* second;
        std::vector<std::string> atOnce, later;
    } cases[] = {
        {"it stays", true, false, "40 40", {"Key click"}, {"Key click"}},
        {"it goes away", false, false, "48 32", {}, {"Ground touched"}},
        {"another one lies there", true, true, "48 32", {}, {"Other click"}},
        {"elsewhere", false, false, "150 40", {"Ground touched"}, {"Ground touched"}},
        {"beside it", false, false, "40 70", {"Ground touched"}, {"Ground touched"}},
    };
    for (const auto& [name, hasKey, hasOther, second, atOnce, later] : cases) {
        SCOPED_TRACE(name);
        turnInto(true, false)();
        key->GetComponent<PressNoter>().onClick = turnInto(hasKey, hasOther);
        StepSeconds(1);
        EXPECT_THAT(tap("40 40"), ElementsAre("Key click"));
        StepSeconds(0.4f);
        EXPECT_EQ(tap(second), atOnce);
        StepSeconds(0.5f);
        EXPECT_EQ(tap(second), later);
    }

    // A drag is meant in any case, and so is a tap after it.
    turnInto(true, false)();
    key->GetComponent<PressNoter>().onClick = turnInto(false, false);
    StepSeconds(1);
    tap("40 40");
    Play({"touch 0 down 40 40"});
    Play({"touch 0 move 90 40"});
    EXPECT_THAT(PlayAndHear({"touch 0 up 90 40"}), ElementsAre("Ground touched"));
    turnInto(true, true)();
    EXPECT_THAT(tap("40 40"), ElementsAre("Other click"));

    // Not so after that of another finger.
    turnInto(true, false)();
    StepSeconds(1);
    Play({"touch 1 down 150 90"});
    EXPECT_THAT(tap("40 40"), ElementsAre("Key click"));
    Play({"touch 1 move 190 90"});
    EXPECT_THAT(tap("40 40"), IsEmpty());
    PlayAndHear({"touch 1 up 190 90"});

    // Also a key that comes up below the finger.
    turnInto(false, false)();
    StepSeconds(1);
    EXPECT_THAT(tap("40 40"), ElementsAre("Ground touched"));
    turnInto(true, false)();
    EXPECT_THAT(tap("40 40"), IsEmpty());
    StepSeconds(0.5f);
    EXPECT_THAT(tap("40 40"), ElementsAre("Key click"));
}

TEST_F(EventSystemTest, CodeSendsAnyEventToAnyObject) {
    Read(nested);
    Ref<SceneObject> label = Find("List/Row/Label");
    EXPECT_EQ(FindHandler<PressHandler>(label), Find("List/Row"));
    EXPECT_EQ(FindHandler<DragHandler>(label), Find("List"));
    EXPECT_FALSE(FindHandler<SubmitHandler>(label));
    PointerEvent event;
    event.pointer = 10000;
    EXPECT_FALSE(SendEvent(label, &PressHandler::OnPointerDown, event));
    EXPECT_TRUE(SendEvent(Find("List/Row"), &PressHandler::OnPointerDown, event));
    EXPECT_THAT(heard, ElementsAre("Row down"));
}

TEST_F(EventSystemTest, FilesBindEventsToMethods) {
    Read(R"(
UI:
  Bell:
    +PressNoter:
    +EventTrigger: {entries: [{event: PointerClick, call: [Bell.PressNoter.Fail, Bell.PressNoter.Ring]}]}
)");
    const auto& trigger = Get<EventTrigger>("Bell");
    EXPECT_TRUE(trigger.HasEntryFor(EventTrigger::Kind::PointerClick));
    EXPECT_FALSE(trigger.HasEntryFor(EventTrigger::Kind::PointerDown));

    // A copy rings itself, and a mistake of a method is told.
    Ref<SceneObject> copy = Instantiate(Find("Bell"));
    copy->SetName("Copy");
    std::string problem;
    PointerEvent event;
    {
        Log::Listener listener([&](const Log::Entry& entry) { problem = entry.text; });
        SendEvent(copy, &ClickHandler::OnPointerClick, event);
    }
    EXPECT_THAT(heard, ElementsAre("Copy click", "Copy ring"));
    EXPECT_THAT(problem, HasSubstr("broken"));

    struct {
        const char* call;
        const char* problem;
    } mistakes[] = {{"Ring", "'Object.Component.Method' is wanted here"},
                    {"Bell.PressNoter.Sing", "test.yaml:4: a PressNoter has no method 'Sing'"},
                    {"Bell.Camera.Render", "'Bell' has no Camera"}};
    for (const auto& [call, expected] : mistakes) {
        Log::Listener listener([&](const Log::Entry& entry) { problem = entry.text; });
        Read("Wrong:\n  Bell: {+PressNoter: }\n  +EventTrigger:\n    {entries: [{call: " + std::string(call) +
             "}]}");
        EXPECT_THAT(problem, HasSubstr(expected));
    }
}

}  // namespace
}  // namespace Engine
