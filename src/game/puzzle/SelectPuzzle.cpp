/*
 * Lets the player choose a group, a difficulty and a puzzle in three stacked states, then pushes
 * the puzzle's own scene. The states hand nothing to each other: a choice goes into
 * PrevSelectPuzzleSaveData before the next state is pushed, and that state reads it back when it
 * fills its carousel. The order matters, as a difficulty is stored under the group and a puzzle
 * under both. StartUp binds the fields and registers the states before it enters the first one. A
 * flag in GlobalParameterManager tells it whether to put the two later states on top again after a
 * puzzle.
 */
#include "game/puzzle/SelectPuzzle.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/ui/Text.h"
#include "game/common/MirokAudioManager.h"
#include "game/common/MirokLoadManagerExt.h"
#include "game/common/elements/ButtonElement.h"
#include "game/common/elements/SlideScrollController.h"
#include "game/common/scenes/MirokSceneInitializer.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/master_data/MPlamoMode.h"
#include "game/master_data/MPlamoModeScene.h"
#include "game/puzzle/PrevSelectPuzzleSaveData.h"
#include "game/puzzle/PuzzleClearTimeSaveData.h"
#include "game/puzzle/PuzzleMode.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/core/tasks/AsyncUtilCore.h"
#include "zelk/input/gamepad/InputMonitor.h"
#include "zelk/save_data/records/GlobalParameterManager.h"
#include "zelk/scene_objects/BindExt.h"
#include "zelk/scene_objects/FindObjects.h"
#include "zelk/ui/buttons/UISimpleButtonExt.h"
#include "zelk/ui/texts/TextUtil.h"

using namespace Engine;
using namespace Zelk;

// The names mislead: PlamoSceneObject is the carousel of groups, while ScenesScroll is the one of
// puzzles and is bound to %SelectPuzzle.
const Type<SelectPuzzle> SelectPuzzle::type{
    "SelectPuzzle",
    StateQuorvelBase::type,
    {{"PlamoSceneObject", &SelectPuzzle::PlamoSceneObject, Bind{"%SelectScene"}},
     {"SelectDifficulty", &SelectPuzzle::SelectDifficulty, Bind{"%SelectDifficulty"}},
     {"EasyButton", &SelectPuzzle::EasyButton, Bind{"%EasyButton"}},
     {"NormalButton", &SelectPuzzle::NormalButton, Bind{"%NormalButton"}},
     {"HardButton", &SelectPuzzle::HardButton, Bind{"%HardButton"}},
     {"ScenesScroll", &SelectPuzzle::ScenesScroll, Bind{"%SelectPuzzle"}},
     {"BackButton", &SelectPuzzle::BackButton, Bind{"%BackButton"}},
     {"Question", &SelectPuzzle::Question, Bind{"%Title%Text"}}}};
const Type<PlamoSceneScrollItem> PlamoSceneScrollItem::type{
    "PlamoSceneScrollItem",
    PrototypeElement::type,
    {{"ListName", &PlamoSceneScrollItem::ListName, Bind{"%Text"}},
     {"Thumbnail", &PlamoSceneScrollItem::Thumbnail, Bind{"%Image"}}}};
const Type<PuzzleItem> PuzzleItem::type{"PuzzleItem",
                                        PrototypeElement::type,
                                        {{"LevelName", &PuzzleItem::LevelName, Bind{"%LevelNameText"}},
                                         {"Image", &PuzzleItem::Image, Bind{"%Image"}},
                                         {"TimeText", &PuzzleItem::TimeText, Bind{"%ClearTimeText"}}}};

namespace {

// Enter sets this flag just before it pushes a puzzle; StartUp fetches and clears it when the
// screen starts again.
constexpr const char* returnKey = "SelectPuzzle/Return";

/// The place of the row with that id, or -1.
template <class Row, class Id>
int PlaceOf(const std::vector<const Row*>& rows, Id Row::* id, int wanted) {
    auto found = std::ranges::find(rows, wanted, [id](const Row* row) { return row->*id; });
    return found == rows.end() ? -1 : int(found - rows.begin());
}

}  // namespace

// What was chosen.

int SelectPuzzle::Scene() { return PrevSelectPuzzleSaveData::Instance()->GetSceneId(); }
int SelectPuzzle::Difficult() { return PrevSelectPuzzleSaveData::Instance()->GetDifficult(); }
int SelectPuzzle::Puzzle() { return PrevSelectPuzzleSaveData::Instance()->GetPuzzleId(); }
// Stored under the current Scene(), so the group has to be saved first.
void SelectPuzzle::SetDifficult(int difficulty) {
    PrevSelectPuzzleSaveData::Instance()->SetDifficult(Scene(), difficulty);
}
// Stored under the current group and difficulty; called before either is set, it would land under
// the old ones.
void SelectPuzzle::SetPuzzle(int puzzle) {
    PrevSelectPuzzleSaveData::Instance()->SetPuzzleId(Scene(), Difficult(), puzzle);
}

// Filters and sorts a local vector of pointers, so the master data keeps its own order. The result
// is empty if the group has nothing of that difficulty, and SelectDifficultState relies on this to
// leave out a card.
std::vector<const MPlamoMode*> SelectPuzzle::Puzzles(int scene, int difficulty) {
    std::vector<const MPlamoMode*> rows = MPlamoMode::All();
    std::erase_if(rows, [&](const MPlamoMode* row) {
        return row->PlamoModeId == 0 || row->PlamoModeSceneId != scene || row->Difficulty != difficulty;
    });
    std::ranges::stable_sort(rows, {}, &MPlamoMode::PlamoModeId);
    return rows;
}

// Groups of kits.

class SelectPuzzle::SelectTopState final : public State {
    void OnInitialize() override {
        BindActive(Parent()->PlamoSceneObject->GetSceneObject());
        // The three states write to the same Question text, so this one sets its words on every
        // enable, while the carousel is filled on enter.
        OnEnter().Subscribe(this, [this] { Fill(); });
        OnEnable().Subscribe(this,
                             [this] { TextUtil::SetTextLocalized(Parent()->Question, "text/どれにする？"); });
        // No state lies beneath this one, so back leaves the whole scene; the other two states
        // register a pop on the same button.
        Wrap(Parent()->BackButton->OnClick()).Subscribe(this, [] {
            SceneTransitionManager::Instance()->PopScene();
        });
    }

    void Fill() {
        std::vector<const MPlamoModeScene*> table = MPlamoModeScene::All();
        std::erase_if(table, [](const MPlamoModeScene* row) { return row->PlamoModeSceneId == 0; });
        std::ranges::stable_sort(table, {}, &MPlamoModeScene::PlamoModeSceneId);
        const Ref<SlideScrollController>& carousel = Parent()->PlamoSceneObject;
        // The callback holds its own copy of table, as the local one is gone once Fill returns.
        carousel->Create<PlamoSceneScrollItem>(
            [this, table](int index, const Ref<PlamoSceneScrollItem>& item) {
                // Refers to the row of the master data, not to an element of the vector, so the
                // click handler below may keep it.
                const MPlamoModeScene& row = *table[std::size_t(index)];
                TextUtil::SetText(item->ListName, row.GetSceneName());
                MirokLoadManagerExt::LoadImage(item->Thumbnail, std::string(row.Thumbnail));
                Wrap(UISimpleButtonExt::OnClick(item), OnLeave()).Subscribe(item, [this, &row] {
                    // Has to come before the push, because the next state asks Scene() for its
                    // cards.
                    PrevSelectPuzzleSaveData::Instance()->SetSceneId(row.PlamoModeSceneId);
                    PushState<SelectDifficultState>();
                });
            });
        carousel->SetCount(int(table.size()));
        // With rows 1, 2 and 5 and a saved 5 the place is 2; with nothing saved yet it is -1, and
        // the first box is taken.
        carousel->SetSelectedIndex(std::max(PlaceOf(table, &MPlamoModeScene::PlamoModeSceneId, Scene()), 0));
    }
};

// How hard it shall be.

class SelectPuzzle::SelectDifficultState final : public State {
    void OnInitialize() override {
        SelectPuzzle& screen = *Parent();
        BindActive(screen.SelectDifficulty->GetSceneObject());
        RegisterPopTransition(screen.BackButton->OnClick());
        OnEnable().Subscribe(this, [this] {
            TextUtil::SetTextLocalized(Parent()->Question, "text/むずかしさは？");
            Fill();
        });
        int difficulty = 0;
        for (const Ref<ButtonElement>& button : Buttons()) {
            difficulty++;
            // The number is captured by value, since the counter runs on to 3 before anyone can
            // click.
            Wrap(button->OnClick()).Subscribe(this, [this, difficulty] {
                SetDifficult(difficulty);
                PushState<SelectPuzzleState>();
            });
        }
    }

    // The order is the meaning: the first button stands for difficulty 1, the last for 3, and
    // these numbers are compared with MPlamoMode::Difficulty.
    std::array<Ref<ButtonElement>, 3> Buttons() const {
        return {Parent()->EasyButton, Parent()->NormalButton, Parent()->HardButton};
    }
    /// With a card for each difficulty that the group has, on which is what the player would build.
    void Fill() const {
        std::vector<Ref<SceneObject>> cards;
        int difficulty = 0, selected = 0;
        for (const Ref<ButtonElement>& button : Buttons()) {
            // Counts up before the check for empty, so a difficulty that is skipped still uses up
            // its number.
            std::vector<const MPlamoMode*> puzzles = Puzzles(Scene(), ++difficulty);
            if (puzzles.empty()) continue;
            MirokLoadManagerExt::LoadImage(Find(button, "%Image"), std::string(puzzles.front()->Thumbnail));
            // The size before the push is the place of this very card. If a group has difficulties
            // 1 and 3 and 3 was chosen last, there are two cards and selected is 1. A saved
            // difficulty without a card leaves it at 0.
            if (difficulty == Difficult()) selected = int(cards.size());
            cards.push_back(button->GetSceneObject());
        }
        const Ref<SlideScrollController>& carousel = Parent()->SelectDifficulty;
        carousel->SetCount(0);  // Other cards take the places of these.
        // Hands out the bound buttons themselves instead of new cells, so the clicks subscribed in
        // OnInitialize go on working.
        carousel->SetOnCellCreate(
            [cards](int index, const Ref<Transform>&) { return cards[std::size_t(index)]; });
        carousel->SetCount(int(cards.size()));
        carousel->SetSelectedIndex(selected);
    }
};

// The puzzles.

class SelectPuzzle::SelectPuzzleState final : public State {
    void OnInitialize() override {
        const Ref<SlideScrollController>& carousel = Parent()->ScenesScroll;
        BindActive(carousel->GetSceneObject());
        RegisterPopTransition(Parent()->BackButton->OnClick());
        // Scrolling alone already saves the puzzle, without a click.
        Wrap(carousel->OnSelection()).Subscribe(this, [this](const auto& item) {
            // An empty table has no row even for index 0.
            if (item.index >= int(table.size())) return;
            int id = table[std::size_t(item.index)]->PlamoModeId;
            Log::Information(Format("a.PlamoModeId {0}", id));
            SetPuzzle(id);
        });
        OnEnter().Subscribe(this, [this] {
            Fill();
            InputMonitor::Instance()->ClearSelectable();
        });
    }

    void Fill() {
        // The list remembers what it selects while it fills.
        int wanted = Puzzle();
        // Has to be renewed before the carousel is touched: the cell callback and the selection
        // handler both look into this member.
        table = Puzzles(Scene(), Difficult());
        const Ref<SlideScrollController>& carousel = Parent()->ScenesScroll;
        carousel->Create<PuzzleItem>([this](int index, const Ref<PuzzleItem>& item) {
            FillItem(*table[std::size_t(index)], item);
            item->GetSceneObject()->SetName(Format("Item{0}", index));
        });
        carousel->SetCount(int(table.size()));
        // With a single puzzle there is nothing to ask, so the title invites to build instead.
        TextUtil::SetTextLocalized(Parent()->Question,
                                   table.size() > 1 ? "text/どれにする？" : "text/つくってみよう！");
        // Looked up by id, not by place, as the saved puzzle may not be in this table; -1 then
        // becomes the first box.
        int index = PlaceOf(table, &MPlamoMode::PlamoModeId, wanted);
        Log::Information(Format("parent.Puzzle {0}", wanted));
        Log::Information(Format("index {0}", index));
        carousel->SetSelectedIndex(std::max(index, 0));
    }

    void FillItem(const MPlamoMode& row, const Ref<PuzzleItem>& item) {
        TextUtil::SetText(item->LevelName, row.GetName());
        MirokLoadManagerExt::LoadImage(item->Image, std::string(row.Thumbnail));
        item->TimeText->SetText(
            PuzzleClearTimeSaveData::ToText(PuzzleClearTimeSaveData::Instance()->GetTime(row.PlamoModeId)));
        // A puzzle without a scene is still shown with name, picture and time, but gets no click
        // handler and so cannot be entered.
        if (row.SceneName.IsEmpty()) return;
        Wrap(UISimpleButtonExt::OnClick(item), OnLeave()).Subscribe(item, [&row] { Enter(row); });
    }

    // Saves the choice and sets the return flag before the push, so that both are there when this
    // screen starts again.
    static void Enter(const MPlamoMode& row) {
        Log::Information(Format("a.PlamoModeId 2 {0}", row.PlamoModeId));
        SetPuzzle(row.PlamoModeId);
        GlobalParameterManager::Instance()->StoreBool(returnKey, true);
        PuzzleMode::CreateParameters(row.SceneName, row.PlamoModeId, row.Difficulty)->PushScene();
    }

    // Rows of the master data, not owned; the places match the indices of the carousel.
    std::vector<const MPlamoMode*> table;
};

// The screen.

void SelectPuzzle::OnCreate() { MirokSceneInitializer::Awake(); }

void SelectPuzzle::OnStart() {
    StateQuorvel::OnStart();
    // Taken before StartUp runs, which disposes of it at its end. EndWith(this) ties it to the
    // screen as well, in case that goes first.
    pauseTransition = SceneTransitionManager::Instance()->RegisterPauseAfter(true)->EndWith(this);
    AsyncForget(this, [this] { return StartUp(); });
}

Task<> SelectPuzzle::StartUp() {
    GlobalParameterManager& global = *GlobalParameterManager::Instance();
    bool isBack = global.FetchBool(returnKey);
    // Cleared at once, so that the next visit from elsewhere begins with the groups.
    global.StoreBool(returnKey, false);
    // Has to precede the states, whose OnInitialize already uses the bound carousels and buttons.
    BindProperties(this, {.nestCall = true});
    // The carousels start, too.
    co_await WaitFrames(1);
    RegisterState<SelectTopState>();
    RegisterState<SelectPuzzleState>();
    RegisterState<SelectDifficultState>();
    RegisterFieldStates();
    co_await InitializeAsync();
    MirokAudioManager::Instance()->Play("b_home");
    ReplaceState<SelectTopState>();
    // Both states are pushed, not just the last, so that back still leads through the difficulties
    // to the groups. They find their contents by the saved choices.
    if (isBack) {
        PushState<SelectDifficultState>();
        PushState<SelectPuzzleState>();
    }
    co_await WaitFrames(2);
    pauseTransition->Dispose();
}
