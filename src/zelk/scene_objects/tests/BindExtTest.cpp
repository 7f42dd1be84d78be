/*
 * Binds members of small components to objects found by path, then checks what was filled, kept or
 * reported. Scenes are short YAML texts; Make reads one and puts a Signal on its root. Signal has
 * Lanterns as members, so binding can be watched on two levels. The counters tell how often
 * InitializeBinded ran, and a log listener gathers the problems where a test expects some.
 */
#include "zelk/scene_objects/BindExt.h"

#include "engine/base/Data.h"
#include "engine/base/Log.h"
#include "engine/scene/Instantiate.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Picture.h"
#include "engine/ui/controls/Button.h"
#include "zelk/core/tests/FrameFixture.h"
#include "zelk/scene_objects/FindObjects.h"

namespace Zelk {
namespace {

class Lantern final : public Component {
public:
    static const Type<Lantern> type;
    void InitializeBinded() { bound++; }
    Ref<SceneObject> bulb;
    int bound = 0;
};
// Binding works from this table, so InitializeBinded has to be listed here beside the bound
// member.
const Type<Lantern> Lantern::type{
    "Lantern",
    Component::type,
    {{"bulb", &Lantern::bulb, Bind{"Bulb"}}, {"InitializeBinded", &Lantern::InitializeBinded}}};

class Signal final : public Component {
public:
    static const Type<Signal> type;
    void InitializeBinded() { bound++; }
    Ref<SceneObject> mast;
    Ref<Lantern> red;
    Ref<Lantern> green;
    Ref<SceneObject> plate;
    Ref<Lantern> extra;
    int bound = 0;
};
// The members are bound in this order, which shows when one fails: those before it are filled,
// those after it are not. "%" searches at any depth, and "^" starts a regular expression, so
// "%^Green" fits both Green1 and Green2.
const Type<Signal> Signal::type{
    "Signal",
    Component::type,
    {{"mast", &Signal::mast, Bind{"%Mast"}},
     {"extra", &Signal::extra, Bind{.path = "%Extra", .optional = true}},
     {"red", &Signal::red, Bind{"%Red"}},
     {"green", &Signal::green, Bind{.path = "%^Green", .noaddcomponent = true}},
     {"plate", &Signal::plate, Bind{.path = "%Plate", .oldnames = {"%Sign", "%Board"}}},
     {"InitializeBinded", &Signal::InitializeBinded}}};

class BindExtTest : public FrameFixture {
protected:
    Ref<Signal> Make(const std::string& content) {
        SceneFile::ReadScene(ReadYaml("Signal: " + content, "Signal.yaml"), *Scenes::Active());
        // The object just read is the last root, hence back().
        return Scenes::Active()->Roots().back()->AddComponent<Signal>();
    }
    // Red has no Lantern and is given one. Green1 has none either, but noaddcomponent makes the
    // search pass it over and take Green2.
    const std::string complete = "{Mast: {Red: {Bulb: }, Green1: , Green2: {+Lantern: , Bulb: }}, Plate: }";
};

TEST_F(BindExtTest, FillsAMemberFromEachPath) {
    Ref<Signal> signal = Make(complete);
    BindProperties(signal.Get());
    EXPECT_EQ(signal->mast->Name(), "Mast");
    EXPECT_EQ(signal->red->GetSceneObject()->Name(), "Red");
    EXPECT_EQ(signal->green->GetSceneObject()->Name(), "Green2");
    EXPECT_EQ(signal->plate->Name(), "Plate");
    // Nothing is called Extra; being optional, the member stays null and the binding goes on.
    EXPECT_EQ(signal->extra, nullptr);
    // The Lantern was added to Red but not bound itself; that takes nestCall.
    EXPECT_EQ(signal->red->bulb, nullptr);
    EXPECT_EQ(signal->bound, 1);

    BindProperties(signal.Get(), {.nestCall = true});
    EXPECT_EQ(signal->red->bulb->Name(), "Bulb");
    EXPECT_EQ(signal->red->bound, 1);
    // Still 1 after the second call: InitializeBinded runs once for a component, however often it
    // is bound.
    EXPECT_EQ(signal->bound, 1);
}

// Both Plate and Board exist here. The old names are tried before the current path: "%Sign" finds
// nothing, "%Board" does, so Plate is not taken.
TEST_F(BindExtTest, AFormerPathThatStillFindsSomethingWins) {
    Ref<Signal> signal = Make("{Mast: {Red: , Green: {+Lantern: }}, Plate: , Board: }");
    BindProperties(signal.Get());
    EXPECT_EQ(signal->plate->Name(), "Board");
}

TEST_F(BindExtTest, KeepsWhatIsThereWhenAsked) {
    Ref<Signal> signal = Make(complete);
    Ref<SceneObject> own = SceneObject::Create("Own");
    Ref<SceneObject> gone = SceneObject::Create("Gone");
    signal->mast = own;
    signal->plate = gone;
    // A destroyed object counts as empty, so plate is filled even though overwriting is off, while
    // mast keeps its living one.
    DestroyNow(gone);
    BindProperties(signal.Get(), {.overwrite = false});
    EXPECT_EQ(signal->mast, own);
    EXPECT_EQ(signal->plate->Name(), "Plate");
    BindProperties(signal.Get());
    EXPECT_EQ(signal->mast->Name(), "Mast");
}

TEST_F(BindExtTest, AMissingObjectEndsTheBindingUntilItIsThere) {
    Ref<Signal> signal = Make("{Mast: {Green: {+Lantern: }}, Plate: }");
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    // Extra is missing too but optional, so the one problem logged is that of red.
    // InitializeBinded waits until a binding gets through to the end.
    EXPECT_THROW(BindProperties(signal.Get()), InvalidOperationError);
    EXPECT_THAT(problems, testing::ElementsAre("Signal.red cannot be bound to '%Red'"));
    EXPECT_EQ(signal->mast->Name(), "Mast");
    EXPECT_EQ(signal->plate, nullptr);
    EXPECT_EQ(signal->bound, 0);
    SceneObject::Create("Red", signal->GetTransform());
    BindProperties(signal.Get());
    EXPECT_EQ(signal->plate->Name(), "Plate");
    EXPECT_EQ(signal->bound, 1);
}

TEST_F(BindExtTest, CopiesAreBoundAnew) {
    Ref<Signal> signal = Make(complete);
    BindProperties(signal.Get());
    Ref<Signal> copy = Instantiate(signal);
    EXPECT_EQ(copy->mast, nullptr);
    BindProperties(copy.Get());
    EXPECT_EQ(copy->bound, 1);
    // The path was followed from the copy: its mast is its own child, not that of the original.
    EXPECT_EQ(Parent(copy->mast), copy->GetSceneObject());
}

class Menu final : public Component {
public:
    static const Type<Menu> type;
    Ref<Button> start;
    Ref<Picture> picture;
};
const Type<Menu> Menu::type{
    "Menu",
    Component::type,
    {{"start", &Menu::start, Bind{"Start"}}, {"picture", &Menu::picture, Bind{"Start"}}}};

// Both members name the same object, which has a Toggle. Button and Picture are both added, but
// the log tells of the Button alone, since that is a second control on one object.
TEST_F(BindExtTest, TellsOfAControlBesideOneOfAnotherKind) {
    SceneFile::ReadScene(ReadYaml("Menu: {+Menu: , Start: {+Toggle: }}", "Menu.yaml"), *Scenes::Active());
    std::vector<std::string> problems;
    Log::Listener listener([&](const Log::Entry& entry) { problems.push_back(entry.text); });
    Ref<Menu> menu = Scenes::TryFindFirst<Menu>();
    BindProperties(menu.Get());
    EXPECT_TRUE(menu->start && menu->picture);
    EXPECT_THAT(problems,
                testing::ElementsAre("Menu.start: 'Start' has a Toggle and got a Button beside it"));
}

/// Holders need not be components.
struct Panel {
    static const Type<Panel> type;
    Ref<SceneObject> plate;
};
const Type<Panel> Panel::type{"Panel", {{"plate", &Panel::plate, Bind{"Plate"}}}};

TEST_F(BindExtTest, BindsPlainObjectsToAnObjectOfTheirChoice) {
    Ref<Signal> signal = Make(complete);
    Panel panel;
    // A Panel has no object of its own, so the second argument says where its paths begin.
    BindProperties(&panel, signal->GetSceneObject());
    EXPECT_EQ(panel.plate->Name(), "Plate");
}

}  // namespace
}  // namespace Zelk
