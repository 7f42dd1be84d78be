/*
 * Tests the palette that toys are dragged from, with a made-up list of parts in place of real
 * ones. Opening a category makes its cards over several frames; touches sent to the screen then
 * lead to callbacks, which write words into a shared log, so that a gesture is checked as the
 * whole order of its events. SetUp fixes the screen size and the layer names before the palette is
 * read, and the palette has to be initialized before a category is set.
 */
#include "game/layout/building/LayoutModePartsUI.h"

#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/scene/Layers.h"
#include "engine/ui/Canvas.h"
#include "game/railway/IPartsList.h"
#include "zelk/input/touch/ScreenUnit.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/ui/covers/MarkBase.h"
#include "zelk/ui/tests/LibraryUiTest.h"

using namespace Zelk;

namespace {

/// Three toys in one category, and one in another.
class Toys final : public Object, public IPartsList {
public:
    static const Type<Toys> type;

    Task<Ref<SceneObject>> Instatiate(int id) override {
        // Counted before the wait, so that a call that fails later is counted too.
        made++;
        co_await WaitFrames(frames);
        // Fails after the wait, when the loading is well under way. The ids start at 1, so 0
        // breaks none.
        if (id == broken) throw InvalidOperationError("broken");
        co_return SceneObject::Create("Toy");
    }
    std::string GetName(int /*id*/) const override { return ""; }
    std::string GetCategory(int id) const override { return id < 4 ? "Cars" : "Trees"; }
    std::string GetInformation(int /*id*/) const override { return ""; }
    int GetCost(int /*id*/) const override { return -1; }
    std::vector<int> GetList() const override { return {1, 2, 3, 4}; }
    std::vector<std::string> GetCategories() const override { return {"Cars", "Trees"}; }

    int made = 0;
    int frames = 30;
    int broken = 0;
};
const Type<Toys> Toys::type{"Toys"};

class LayoutModePartsUITest : public LibraryUiTest {
protected:
    void SetUp() override {
        LibraryUiTest::SetUp();
        SetScreen(960, 540);
        Layers::SetNames({"Default", "UI", "Parts"});
        Read("UI: {+Canvas: , +CanvasScaler: , Palette: {use: Screens/LayoutModePartsUI}}");
        palette = RequireComponent<LayoutModePartsUI>(UiTest::Find("Palette"));
        LayoutModePartsUI::Callbacks calls;
        calls.start = [this](PartsUI&) { log += "start "; };
        calls.end = [this](PartsUI&) { log += "end "; };
        // A mere flag, so that the log does not depend on how often updates come.
        calls.update = [this](PartsUI&) { hasMoved = true; };
        calls.place = [this](PartsUI& item, bool) {
            log += "place ";
            // Placing and cancelling both destroy the held toy here, so that none is left over for
            // the next gesture.
            DestroyNow(item.SelectedObject());
            return true;
        };
        calls.cancel = [this](PartsUI& item) {
            log += "cancel ";
            DestroyNow(item.SelectedObject());
        };
        calls.showPartsUI = [](PartsUI&) { return true; };
        Do(palette->InitializeAsync(toys.Get(), nullptr,
                                    palette->GetSceneObject()->TryGetComponentInParents<Canvas>(), 0, calls));
        // The first value is skipped, so that just the later changes of the hand are logged: a toy
        // as "hold", null as "leave".
        palette->Hand().OnShow().Skip(1).Subscribe(
            palette, [this](TrayItem* item) { log += item ? "hold " : "leave "; });
    }

    void TearDown() override {
        LibraryUiTest::TearDown();
        // Layer names are static and would outlast the test. They go after the base has taken down
        // what uses them.
        Layers::SetNames({});
    }

    std::vector<int> Shown() const {
        std::vector<int> ids;
        for (const Ref<PartsUI>& card : palette->GetSceneObject()->GetComponentsInChildren<PartsUI>())
            ids.push_back(card->ItemId());
        return ids;
    }
    void Touch(InputEvent::Kind kind, Vector2 point, int finger = 0) {
        Input::Send({kind, finger, 0, {point.x, point.y, 0}});
        // A frame for each event, so that touching, moving and lifting are seen one after the
        // other.
        Step();
    }

    Ref<Toys> toys = New<Toys>();
    Ref<LayoutModePartsUI> palette;
    std::string log;
    bool hasMoved = false;
};

TEST_F(LayoutModePartsUITest, ACategoryIsMadeWholeAndOnce) {
    CancellationSource visitor;
    StartTaskEndingWith(visitor.Token(), [this] { return palette->SetCategory(""); });
    StepSeconds(1);
    EXPECT_TRUE(LoadingMark::Instance()->OnShow().Get());
    // The one who asked leaves in the middle of loading. The work goes on without them: the mark
    // disappears and the three toys of the category are made.
    visitor.Cancel();
    StepSeconds(2);
    EXPECT_FALSE(LoadingMark::Instance()->OnShow().Get());
    EXPECT_EQ(toys->made, 3);

    Do(palette->SetCategory("Cars"));
    EXPECT_EQ(Shown(), (std::vector{1, 2, 3}));
    Do(palette->SetCategory("Trees"));
    EXPECT_EQ(Shown(), std::vector{4});
    Do(palette->SetCategory("Cars"));
    EXPECT_EQ(Shown(), (std::vector{1, 2, 3}));
    // Three cars and one tree. Coming back to the cars shows them again without making new ones.
    EXPECT_EQ(toys->made, 4);
}

TEST_F(LayoutModePartsUITest, ACategoryThatFailsCanBeTriedAgain) {
    toys->broken = 2;
    // Kept as a task instead of being run by Do, since its failure is what the test looks at. It
    // must be done before await_resume can hand out the exception.
    Task<> first = palette->SetCategory("Cars");
    StepSeconds(2);
    ASSERT_TRUE(first.IsDone());
    EXPECT_THROW(first.await_resume(), InvalidOperationError);
    // The other toys of the category do not appear either: it is shown whole or not at all.
    EXPECT_EQ(Shown(), std::vector<int>());
    EXPECT_FALSE(LoadingMark::Instance()->OnShow().Get());
    toys->broken = 0;
    Do(palette->SetCategory("Cars"));
    EXPECT_EQ(Shown(), (std::vector{1, 2, 3}));
}

TEST_F(LayoutModePartsUITest, WhatFingersDoWithAToy) {
    toys->frames = 0;
    Do(palette->SetCategory("Cars"));
    Step(3);
    struct Case {
        const char* name;
        std::vector<Vector2> way;  // From the toy, in centimetres.
        const char* expected;
    };
    // Points are measured from the toy, not from the step before, so {0, -0.4f} lies below where
    // the finger began. Being pulled up by 0.7 is not enough to take a toy, 2.5 is, even after a
    // move to the side. A toy that was not taken ends with "cancel" alone.
    const Case cases[] = {
        {"touches it", {}, "cancel "},
        {"scrolls", {{-0.4f, 0}, {-0.8f, 0}}, "cancel "},
        {"pulls a little", {{0, 0.7f}}, "cancel "},
        {"takes it out", {{0, 1}, {0, 2.5f}}, "start hold place leave "},
        {"scrolls, then takes it out", {{0.4f, 0}, {0.4f, 2.5f}}, "start hold place leave "},
        {"puts it back", {{0, 1}, {0, 2.5f}, {0, -0.4f}}, "start hold end cancel leave "},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        // An earlier case may have scrolled the cards or taken a toy out. The toy has to be back
        // under {60, 80}, and half a second gives the palette time for that. The log is cleared
        // afterwards, so nothing of this gets into it.
        palette->ResetScroll();
        palette->ShowUI();
        StepSeconds(0.5);
        log.clear();
        Vector2 toy{60, 80};
        auto centimetre = ScreenUnitExt::Convert(1, ScreenUnit::CM, ScreenUnit::Pixel);
        Touch(InputEvent::Kind::TouchDown, toy);
        // True from the first touch on, before it is known whether the finger will scroll or pull.
        EXPECT_TRUE(palette->IsDragingParts());
        Vector2 finger = toy;
        // The last point is kept in finger, as the toy has to be let go where the last move ended.
        for (Vector2 step : test.way) Touch(InputEvent::Kind::TouchMove, finger = toy + step * centimetre);
        // Another finger takes nothing meanwhile.
        Touch(InputEvent::Kind::TouchDown, {200, 80}, 1);
        Touch(InputEvent::Kind::TouchUp, {200, 80}, 1);
        Touch(InputEvent::Kind::TouchUp, finger);
        EXPECT_EQ(log, test.expected);
        EXPECT_FALSE(palette->IsDragingParts());
    }
    EXPECT_TRUE(hasMoved);
}

}  // namespace
