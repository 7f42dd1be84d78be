#include "engine/input/InputEvent.h"
#include "engine/scene/RectTransform.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/TouchArea.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/layout/LayoutElement.h"
#include "zelk/ui/lists/ListIndexedGameObject.h"
#include "zelk/ui/lists/PrototypeElement.h"
#include "zelk/ui/lists/UsePoolListElement.h"
#include "zelk/ui/lists/VariableTileLayoutGroup.h"
#include "zelk/ui/lists/VirtualListScrollController.h"
#include "zelk/ui/tests/LibraryUiTest.h"

namespace Zelk {
namespace {

using testing::ElementsAre;

class ScrollListsTest : public LibraryUiTest {
protected:
    /// A view of 100 x 100 pixels in which the content has these components and children.
    void Make(const std::string& content, bool isVertical = true) {
        Read(
            "UI:\n  +Canvas:\n  View:\n    rect: bottom-left 0 0 100 100\n    +ScrollView: {content: Content, "
            "vertical: " +
            std::string(isVertical ? "true" : "false") + ", horizontal: " + (isVertical ? "false" : "true") +
            "}\n    Content:\n      rect: top-left 0 0 100 100\n" + content);
    }
    static Ref<SceneObject> AddChild(const std::string& name, Vector2 size) {
        Ref<SceneObject> child = SceneObject::CreateRect(name, Find("View/Content")->GetTransform());
        RectOf(child).SetSizeDelta(size);
        return child;
    }
    static RectTransform& RectOf(const Ref<SceneObject>& object) {
        return dynamic_cast<RectTransform&>(*object->GetTransform());
    }
    static RectTransform& Content() { return RectOf(Find("View/Content")); }
    static void ScrollTo(Vector2 position) { Content().SetAnchoredPosition(position); }
    /// Left, top, width and height, from the upper left corner of the content.
    static Vector4 Place(const Ref<SceneObject>& child) {
        const RectTransform& rect = RectOf(child);
        Vector2 min = rect.OffsetMin(), max = rect.OffsetMax();
        return {std::round(min.x), std::round(-max.y), rect.Size().x, rect.Size().y};
    }
};

TEST_F(ScrollListsTest, PooledEntriesExistOnlyInView) {
    Make("      +Zelk::ScrollListLayoutGroup: {spacing: 2, padding: 5}\n");
    Read("Entry: {rect: centre 0 0 50 20}");
    Ref<SceneObject> entry;
    for (const Ref<SceneObject>& root : Scenes::Active()->Roots())
        if (root->Name() == "Entry") entry = root;
    Ref<GameObjectPool> pool = GameObjectPool::Create(SceneObject::Create("Pool"), entry);
    std::vector<Ref<UsePoolListElement>> rows;
    for (int i = 0; i < 100; i++)
        rows.push_back(UsePoolListElement::AddToContent(pool, Find("View/Content")->GetTransform()));
    auto shown = [&] {
        std::vector<int> list;
        for (std::size_t i = 0; i < rows.size(); i++)
            if (rows[i]->Copy()) list.push_back(int(i));
        return list;
    };
    Step(8);
    EXPECT_EQ(Content().Size().y, 100 * 22 - 2 + 10);
    EXPECT_EQ(Get<CanvasGroup>("View/Content").Alpha(), 1);
    EXPECT_THAT(shown(), ElementsAre(0, 1, 2, 3, 4));
    EXPECT_EQ(Place(rows[1]->GetSceneObject()), (Vector4{5, 27, 50, 20}));

    ScrollTo({0, 1000});
    Step(2);
    EXPECT_THAT(shown(), ElementsAre(45, 46, 47, 48, 49));
    EXPECT_EQ(pool->UsedCount(), 5);
    // A larger window shows more at once.
    RectOf(Find("View")).SetSizeDelta({100, 144});
    Step(2);
    EXPECT_THAT(shown(), ElementsAre(45, 46, 47, 48, 49, 50, 51));
    EXPECT_EQ(Content().AnchoredPosition().y, 1000);

    // A list that fits does not scroll, and begins at the top.
    for (std::size_t i = 3; i < rows.size(); i++) Destroy(rows[i]->GetSceneObject());
    rows.resize(3);
    Step(10);
    EXPECT_FALSE(Get<ScrollView>("View").IsEnabled());
    EXPECT_EQ(Content().AnchoredPosition(), Vector2());
    EXPECT_THAT(shown(), ElementsAre(0, 1, 2));
}

TEST_F(ScrollListsTest, HiddenRowsLeaveTheirPlaceToOthers) {
    Make("      +Zelk::ScrollListLayoutGroup:\n");
    Ref<GameObjectPool> pool =
        GameObjectPool::Create(SceneObject::Create("Pool"), AddChild("Entry", {50, 20}));
    pool->Key()->SetActive(false);
    std::vector<Ref<SceneObject>> rows;
    for (int i = 0; i < 60; i++)
        rows.push_back(i % 2 ? AddChild("Plain", {50, 20})
                             : UsePoolListElement::AddToContent(pool, Find("View/Content")->GetTransform())
                                   ->GetSceneObject());
    Step(8);
    EXPECT_EQ(Content().Size().y, 60 * 20);
    for (int i = 0; i < 58; i++) rows[std::size_t(i)]->SetActive(false);
    Step(20);
    EXPECT_EQ(Content().Size().y, 2 * 20);
    EXPECT_EQ(Place(rows[58]).y, 0);
    EXPECT_EQ(pool->UsedCount(), 1);
    rows[0]->SetActive(true);
    Step(20);
    EXPECT_EQ(Place(rows[58]).y, 20);
    EXPECT_EQ(pool->UsedCount(), 2);
}

TEST_F(ScrollListsTest, AListScrollsWhileItGrows) {
    Make("      +Zelk::ScrollListLayoutGroup:\n");
    auto addRows = [] {
        for (int i = 0; i < 20; i++) AddChild("Row", {50, 20});
    };
    addRows();
    Step(8);
    ScrollView& view = Get<ScrollView>("View");
    view.GlideTo(RectOf(Find("View/Content")->GetTransform()->Child(10)->GetSceneObject()));
    Step();
    addRows();
    Step(30);
    EXPECT_GT(Content().AnchoredPosition().y, 100);

    addRows();
    ScrollContentCore::SetVerticalScrollForce(&view, 0);
    Step(10);
    EXPECT_EQ(Content().AnchoredPosition().y, 60 * 20 - 100);
}

/// Empties the list, or destroys its neighbours, when it comes or goes.
class Broom final : public Component, public IScrollElement {
public:
    static const Type<Broom> type;
    void SetVisible(bool visible) override {
        isVisible = visible;
        if (act) std::exchange(act, {})();
    }
    Function<void()> act;
    bool isVisible = false;
};
const Type<Broom> Broom::type{"TestBroom", Component::type};

TEST_F(ScrollListsTest, ARowThatComesOrGoesMayChangeTheList) {
    for (bool destroys : {false, true})
        for (float scrolled : {0.f, 140.f, 400.f}) {
            SCOPED_TRACE(scrolled);
            Make("      +Zelk::ScrollListLayoutGroup:\n");
            std::vector<Ref<Broom>> rows;
            for (int i = 0; i < 40; i++) rows.push_back(AddChild("Row", {50, 20})->AddComponent<Broom>());
            auto sweep = [&, destroys] {
                if (!destroys) return Get<ScrollListLayoutGroup>("View/Content").RemoveContents();
                for (std::size_t i = 0; i < rows.size(); i++)
                    if (i % 3) DestroyNow(rows[i]->GetSceneObject());
            };
            if (scrolled > 0) Step(8);
            rows[std::size_t(scrolled / 20)]->act = sweep;
            ScrollTo({0, scrolled});
            Step(60);
            std::erase(rows, nullptr);
            EXPECT_EQ(rows.size(), destroys ? 14u : 40u);
            EXPECT_EQ(Content().Size().y, float(rows.size()) * 20);
            for (const Ref<Broom>& row : rows) {
                float top = Place(row->GetSceneObject()).y - Content().AnchoredPosition().y;
                EXPECT_EQ(row->isVisible, top >= -20 && top <= 100) << top;
            }
            DestroyNow(Find("View")->GetTransform()->Parent()->GetSceneObject());
        }
}

TEST_F(ScrollListsTest, ChildrenGlideToAnotherPlace) {
    Make(
        "      +Zelk::ScrollListLayoutGroup:\n      A: {rect: centre 0 0 50 20}\n      B: {rect: centre 0 0 50 20}\n");
    Step(20);
    Ref<SceneObject> b = Find("View/Content/B");
    EXPECT_EQ(Place(b).y, 20);
    b->GetTransform()->SetSiblingIndex(0);
    Step(4);
    EXPECT_GT(Place(b).y, 0);
    EXPECT_LT(Place(b).y, 20);
    Step(20);
    EXPECT_EQ(Place(b).y, 0);
}

TEST_F(ScrollListsTest, TilesFitTogether) {
    struct Case {
        const char* name;
        const char* members;
        bool isVertical;
        std::vector<std::pair<int, float>> tiles;
        std::vector<Vector4> places;
    };
    const Case cases[] = {
        {"rows",
         "",
         true,
         {{1, 1}, {1, 1}, {1, 1}, {1, 1}},
         {{0, 0, 28, 28}, {36, 0, 28, 28}, {72, 0, 28, 28}, {0, 36, 28, 28}}},
        {"wide",
         "",
         true,
         {{2, 2}, {1, 1}, {1, 1}, {0, 2}},
         {{0, 0, 64, 32}, {72, 0, 28, 28}, {72, 36, 28, 28}, {0, 72, 100, 50}}},
        {"mirrored",
         "startCorner: UpperRight, ",
         true,
         {{2, 2}, {1, 1}, {9, 4}},
         {{36, 0, 64, 32}, {0, 0, 28, 28}, {0, 40, 100, 25}}},
        {"sideways", "", false, {{1, 2}, {1, 1}}, {{0, 0, 56, 28}, {0, 36, 28, 28}}},
        {"automatic",
         "autoCellSize: true, constraint: FixedColumnCount, constraintCount: 2, ",
         true,
         {{1, 1}, {1, 2}, {1, 1}},
         {{0, 0, 46, 46}, {54, 0, 46, 23}, {54, 31, 46, 46}}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.name);
        Make("      +Zelk::VariableTileLayoutGroup: {" + std::string(each.members) +
                 "cellSize: 28, scrollAxis: " + (each.isVertical ? "Vertical" : "Horizontal") + "}\n",
             each.isVertical);
        std::vector<Ref<SceneObject>> tiles;
        for (const auto& [occupation, aspect] : each.tiles) {
            tiles.push_back(AddChild("Tile", {10, 10}));
            tiles.back()->AddComponent<VariableTileLayoutCell>()->Set(occupation, aspect);
        }
        Step(20);
        for (std::size_t i = 0; i < tiles.size(); i++) EXPECT_EQ(Place(tiles[i]), each.places[i]) << i;
        DestroyNow(Find("View")->GetTransform()->Parent()->GetSceneObject());
    }
}

TEST_F(ScrollListsTest, ATileMayLieAboveThoseBeforeIt) {
    Make("      +Zelk::VariableTileLayoutGroup: {cellSize: 28}\n");
    // The third one finds room only out of view, the last one beside the first.
    std::vector<Ref<Broom>> tiles;
    for (auto [occupation, aspect] : {std::pair(1, 1.f), {1, 0.2f}, {2, 1.f}, {1, 1.f}}) {
        tiles.push_back(AddChild("Tile", {10, 10})->AddComponent<Broom>());
        tiles.back()->GetSceneObject()->AddComponent<VariableTileLayoutCell>()->Set(occupation, aspect);
    }
    Step(20);
    EXPECT_EQ(Place(tiles[2]->GetSceneObject()).y, 148);
    EXPECT_FALSE(tiles[2]->isVisible);
    EXPECT_EQ(Place(tiles[3]->GetSceneObject()), (Vector4{72, 0, 28, 28}));
    EXPECT_TRUE(tiles[3]->isVisible);
}

TEST_F(ScrollListsTest, APlaceIsATileInTheShapeThatItsTemplateWants) {
    Make("      +Zelk::VariableTileLayoutGroup: {cellSize: 28}\n");
    Ref<SceneObject> entry = SceneObject::CreateRect("Entry", Find("View")->GetTransform());
    entry->AddComponent<LayoutElement>()->SetPreferred({40, 20});
    Ref<GameObjectPool> pool = GameObjectPool::Create(SceneObject::Create("Pool"), entry);
    auto place = UsePoolListElement::AddToContent(pool, Find("View/Content")->GetTransform());
    Step(8);
    EXPECT_EQ(Place(place->GetSceneObject()), (Vector4{0, 0, 28, 14}));
}

class VirtualListTest : public ScrollListsTest {
protected:
    VirtualListScrollController& MakeList(const std::string& members, bool isVertical = true) {
        Make("", isVertical);
        Read("List: {+Zelk::VirtualListScrollController: {" + members + "}}");
        for (const Ref<SceneObject>& root : Scenes::Active()->Roots())
            if (root->Name() == "List") list = root->TryGetComponent<VirtualListScrollController>();
        list->SetOnCellCreate([this](int index, const Ref<Transform>& parent) {
            made.push_back(index);
            return SceneObject::CreateRect(std::to_string(index), parent);
        });
        list->SetOnCellRelease([this](int index, const Ref<SceneObject>& cell) {
            released.push_back(index);
            EXPECT_EQ(GetListIndex(cell), index);
            Destroy(cell);
        });
        return *list;
    }
    Ref<VirtualListScrollController> list;
    std::vector<int> made, released;
};

TEST_F(VirtualListTest, CellsComeAndGoWithTheView) {
    VirtualListScrollController& cells = MakeList("scrollRect: UI/View, padding: [5, 0, 5, 0]");
    cells.SetCellFixedSize(40);
    cells.SetCount(10000);
    Step(2);
    EXPECT_THAT(made, ElementsAre(0, 1, 2));
    EXPECT_EQ(Place(Find("View/Content/1")), (Vector4{5, 42, 90, 40}));
    EXPECT_EQ(Content().Size().y, 10000 * 42 - 2);
    cells.SetPosition(3);
    Step(2);
    // What stays in view keeps its object.
    EXPECT_THAT(made, ElementsAre(0, 1, 2, 3, 4, 5));
    EXPECT_THAT(released, ElementsAre(0, 1));
    // The same count again: there may be other data.
    released.clear();
    cells.SetCount(10000);
    EXPECT_THAT(released, ElementsAre(2, 3, 4, 5));
    Step(2);
    EXPECT_THAT(made, ElementsAre(0, 1, 2, 3, 4, 5, 2, 3, 4, 5));
    released.clear();
    cells.SetCount(0);
    EXPECT_THAT(released, ElementsAre(2, 3, 4, 5));
}

TEST_F(VirtualListTest, NoCellStaysWhenOneChangesTheCountOrCannotBeMade) {
    VirtualListScrollController& cells = MakeList("scrollRect: UI/View");
    cells.SetCellFixedSize(30);
    bool throws = false;
    cells.SetOnCellCreate([&](int index, const Ref<Transform>& parent) {
        Ref<SceneObject> cell = SceneObject::CreateRect(std::to_string(index), parent);
        SetListIndex(cell, index);
        if (index == 2 && throws) {
            DestroyNow(cell);
            throw InvalidOperationError("No such cell");
        }
        if (index == 1 && cells.GetCount() == 10) cells.SetCount(3);
        return cell;
    });
    auto count = [] { return Find("View/Content")->GetTransform()->ChildCount(); };
    Log::Listener quiet([](const Log::Entry&) {});
    cells.SetCount(10);
    Step(3);
    EXPECT_EQ(count(), 3);
    throws = true;
    cells.SetCount(4);
    Step(3);
    EXPECT_EQ(count(), 2);
    cells.SetCount(0);
    Step(3);
    EXPECT_EQ(count(), 0);
}

TEST_F(VirtualListTest, AGamepadGetsOverWideGaps) {
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    auto go = [this](GamepadButton button) {
        for (int i = 0; i < 9; i++) {
            Do(InputPlayer::Press(button));
            StepSeconds(0.4);
        }
        Ref<SceneObject> selected = EventSystem::Current()->Selected();
        return selected ? selected->Name() : "";
    };
    VirtualListScrollController& cells = MakeList("scrollRect: UI/View, spacing: 30");
    cells.SetOnCellCreate([](int index, const Ref<Transform>& parent) {
        Ref<SceneObject> key = SceneObject::CreateRect(std::to_string(index), parent);
        key->AddComponent<TouchArea>();
        key->AddComponent<Button>();
        return key;
    });
    cells.SetCellFixedSize(20);
    cells.SetCount(9);
    Step(2);
    EXPECT_EQ(go(GamepadButton::Down), "8");
    EXPECT_EQ(go(GamepadButton::Up), "0");
}

TEST_F(VirtualListTest, CellsMayHaveSizesOfTheirOwn) {
    VirtualListScrollController& cells = MakeList("scrollRect: UI/View", false);
    cells.SetOnCellSize([](int index) { return index == 1 ? 80.f : index == 2 ? 30.f : 50.f; });
    cells.SetCount(3);
    EXPECT_EQ(cells.GetCellPosAt(1), 52);
    EXPECT_EQ(cells.GetCellPosAt(2), 134);
    EXPECT_EQ(cells.GetSumSize(), 164);
    Step(2);
    EXPECT_EQ(Place(Find("View/Content/1")), (Vector4{52, 0, 80, 100}));
    cells.SetPosition(1);
    EXPECT_EQ(Content().AnchoredPosition().x, -52);
}

}  // namespace
}  // namespace Zelk
