#include <gtest/gtest.h>

#include "KitBuilder.h"
#include "Player.h"
#include "TownBuilder.h"
#include "engine/base/Text.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/common/tutorials/TutorialButton.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/puzzle/PuzzleMode.h"
#include "game/railway/IRail.h"
#include "game/railway/Structure.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/input/gamepad/InputMonitor.h"

using namespace Engine;

namespace {

/// Through the game with a gamepad alone.
class GamepadPlayTest : public testing::Test {
protected:
    void WaitFor(const std::string& scene) {
        player.WaitForScene(scene);
        player.WaitSeconds(1);  // Something is selected, and the cursor glides there.
        EXPECT_TRUE(EventSystem::Current()->Selected());
        EXPECT_TRUE(player.TryFind("Cursor/Pin"));
        EXPECT_TRUE(player.TryFind("GamepadIcon"));
        player.Look("Gamepad" + scene);
    }

    /// Moves the selection there, as somebody who looks at the screen, and presses it.
    void Press(const std::string& name) {
        for (int step = 0; step < 12; step++) {
            Ref<SceneObject> selected = EventSystem::Current()->Selected();
            ASSERT_TRUE(selected) << "on the way to " << name;
            if (selected == player.Find(name)) return player.Press(GamepadButton::A);
            Vector2 way = player.PlaceOf(name) - Place(*selected);
            bool isSideways = std::abs(way.x) > std::abs(way.y);
            GamepadButton across = way.x > 0 ? GamepadButton::Right : GamepadButton::Left;
            GamepadButton along = way.y > 0 ? GamepadButton::Up : GamepadButton::Down;
            player.Press(isSideways ? across : along);
            if (EventSystem::Current()->Selected() == selected) player.Press(isSideways ? along : across);
        }
        ADD_FAILURE() << "The gamepad does not lead to " << name << ", but to "
                      << EventSystem::Current()->Selected()->Name();
    }
    void PressAndWait(GamepadButton button) {
        player.Press(button);
        player.WaitSeconds(0.8);
    }
    /// And is there for the next press before a double click is over.
    void PressQuickly(GamepadButton button) {
        player.Press(button);
        player.Wait(15);
    }
    void WaitUntilSelected(const std::string& name) {
        player.WaitUntil(name + " is selected", [&] {
            Ref<SceneObject> selected = EventSystem::Current()->Selected();
            return selected && selected->Name() == name;
        });
    }
    void OpenPalette(GamepadButton button) {
        player.Press(button);
        TownBuilder(player).WaitForPalette();
        player.Wait(2);
    }
    void CarryToItsPlace(const KitBuilder::Card& card) {
        auto push = [](const char* axis, float way) {
            Input::Send(InputEvent::FromText(Format("gamepad 0 {0} {1}", axis, way)));
        };
        for (int frame = 0; frame < 300; frame++) {
            Vector2 way = card->BelongsAt() - card->SeenAt();
            bool isThere = Length(way) < 4;
            Vector2 stick = isThere ? Vector2() : Normalized(way) * std::min(Length(way) / 20, 1.f);
            push("LeftX", stick.x);
            push("LeftY", stick.y);
            player.Wait();
            if (isThere) return;
        }
        ADD_FAILURE() << card->GetSceneObject()->Name() << " does not come to its place.";
    }
    void OpenKit(const std::string& name, int id) {
        player.DrawSeldom();
        Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
        PuzzleMode::CreateParameters(name, id, 1)->PushScene();
        player.WaitUntil("the kit", [&] { return bool(player.TryFind("MenuButton/ReturnButton")); });
        player.WaitForTransition();
        player.WaitSeconds(1);
    }
    void PutTogether() {
        while (!KitBuilder::Cards().empty() && !HasFailure()) {
            for (int turns = 0; turns < 4 && !KitBuilder::Choose(true); turns++)
                PressAndWait(GamepadButton::LeftShoulder);
            KitBuilder::Card card = KitBuilder::Choose(true);
            ASSERT_TRUE(card);
            std::string name = card->GetSceneObject()->Name();
            Press(name);
            player.Wait(5);
            CarryToItsPlace(card);
            PressAndWait(GamepadButton::A);
            player.WaitForTransition();
            player.Wait(2);
            EXPECT_FALSE(KitBuilder::Choose(false) == card) << name;
            // The next press takes another part, and does not turn the model or open another tab.
            Ref<SceneObject> next = EventSystem::Current()->Selected();
            if (!KitBuilder::Cards().empty())
                EXPECT_TRUE(next && next->TryGetComponent<PuzzleModePartsUI::PartsUI>()) << "after " << name;
        }
    }
    /// In a hurry, with one press too many.
    void ReadTutorial() {
        player.WaitUntil("the tutorial", [&] { return bool(player.TryFind("TutorialDialog")); });
        player.WaitSeconds(0.5);
        for (int page = 0; page < 8 && player.TryFind("TutorialDialog"); page++)
            PressQuickly(GamepadButton::A);
        PressAndWait(GamepadButton::A);
        EXPECT_FALSE(player.TryFind("TutorialDialog"));
    }
    Vector2 Place(const SceneObject& object) const { return player.PlaceOf(object.Name()); }

    Player player{"Title", {640, 360}};
};

TEST_F(GamepadPlayTest, LeadsIntoALayoutAndFingersLeadBack) {
    player.WaitUntil("the title", [&] { return player.Sees("StartButton"); });
    player.WaitSeconds(1);
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    WaitFor("Title");
    Press("StartButton");
    WaitFor("Home");
    Press("GotoLayoutButton");
    WaitFor("SelectLayout");
    Press("Content/Layout06_pA");
    WaitFor("Layout06_pA");
    Press("BackButton");
    WaitFor("SelectLayout");
    EXPECT_TRUE(Zelk::InputMonitor::Instance()->IsGamePadMode());
    // The push that leads to the boards goes no further than to the one in the middle.
    player.Get<Selectable>("BackButton").Select();
    player.Wait(2);
    player.Press(GamepadButton::Right);
    player.WaitSeconds(0.5);
    EXPECT_EQ(EventSystem::Current()->Selected()->Name(), "Layout06_pA");

    Input::Send(InputEvent::FromText("gamepad 0 disconnect"));
    player.Wait(5);
    player.Tap("BackButton");
    player.WaitForScene("Home");
    player.WaitSeconds(0.5);
    EXPECT_FALSE(Zelk::InputMonitor::Instance()->IsGamePadMode());
    EXPECT_FALSE(player.TryFind("Cursor/Pin"));
    EXPECT_FALSE(player.TryFind("GamepadIcon"));
    player.Look("GamepadUnplugged");
}

/// Nobody has told him anything yet.
TEST_F(GamepadPlayTest, BuildsATown) {
    player.DrawSeldom();
    TutorialButton::SetOpensByItself(true);
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    constexpr int greenValley = 3;  // In the master data.
    LayoutMode::CreateParameters(greenValley)->PushScene();
    player.WaitForScene("Layout06_pA");
    ReadTutorial();
    Press("EditButton");
    ReadTutorial();
    const LayoutMode& layout = *Scenes::TryFindFirst<LayoutMode>();
    auto count = [&] { return layout.PlacedModels().size(); };
    std::size_t before = count();

    // The palette begins with its first toy each time.
    OpenPalette(GamepadButton::X);
    EXPECT_EQ(EventSystem::Current()->Selected(), TownBuilder::Cards().front()->GetSceneObject());
    PressAndWait(GamepadButton::A);
    PressQuickly(GamepadButton::A);
    EXPECT_EQ(count(), before + 1);
    PressAndWait(GamepadButton::A);
    EXPECT_TRUE(TownBuilder::Cards().front()->IsTouching()) << "The next one is meant at once.";
    for (int i = 0; i < 2; i++) PressAndWait(GamepadButton::B);

    // It stands in the middle of the view.
    PressAndWait(GamepadButton::A);
    ASSERT_TRUE(player.TryFind("SelectedModelUI"));
    EXPECT_FALSE(player.TryFind("Cursor/Pin"));
    PressAndWait(GamepadButton::Start);
    EXPECT_TRUE(player.TryFind("Cursor/Pin"));
    PressAndWait(GamepadButton::B);
    EXPECT_FALSE(player.TryFind("Cursor/Pin"));
    PressAndWait(GamepadButton::X);
    EXPECT_EQ(count(), before);

    // A train, car by car. Who once was on the bin does not come back to it.
    OpenPalette(GamepadButton::RightShoulder);
    for (int cars : {2, 3}) {
        for (int i = 0; i < 2; i++) PressAndWait(GamepadButton::A);
        EXPECT_EQ(layout.Rails()[1]->Train()->GetCount(), cars);
    }
    player.Get<Selectable>("TrainDeleteButton").Select();
    PressAndWait(GamepadButton::B);
    OpenPalette(GamepadButton::RightShoulder);
    EXPECT_EQ(EventSystem::Current()->Selected(), TownBuilder::Cards().front()->GetSceneObject());
    PressAndWait(GamepadButton::B);

    // All away again. The first answer is the harmless one.
    PressAndWait(GamepadButton::Select);
    EXPECT_EQ(EventSystem::Current()->Selected()->Name(), "CancelButton");
    Press("OKButton");
    player.WaitUntil("the first layout", [&] {
        Ref<TrainController> train = layout.Rails()[1]->Train();
        return count() == before && (!train || train->GetCount() == 0);
    });
    player.WaitSeconds(1);
    PressAndWait(GamepadButton::Start);
    EXPECT_TRUE(player.TryFind("TutorialDialog"));
    PressAndWait(GamepadButton::B);
    EXPECT_FALSE(player.TryFind("TutorialDialog"));
}

TEST_F(GamepadPlayTest, SeesThroughAPhotographerOfTheEditorAndComesBack) {
    player.DrawSeldom();
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    constexpr int greenValley = 3;  // In the master data.
    LayoutMode::CreateParameters(greenValley)->PushScene();
    WaitFor("Layout06_pA");
    Press("EditButton");
    player.WaitSeconds(1);
    LayoutMode& layout = *Scenes::TryFindFirst<LayoutMode>();
    auto photographer = std::ranges::find_if(
        layout.PlacedModels(), [](const auto& model) { return model->structure->Camera != nullptr; });
    ASSERT_NE(photographer, layout.PlacedModels().end());
    Zelk::VirtualCameraManager::Instance()->ChangeLookAt((*photographer)->GetTransform()->Position(), 0);
    layout.StartMapCamera();
    PressAndWait(GamepadButton::A);
    ASSERT_TRUE(player.TryFind("SelectedModelUI/CameraButton"));
    PressAndWait(GamepadButton::Select);
    WaitUntilSelected("PhotographerModeButton");
    // The same key is there beside the way into the editor.
    for (int i = 0; i < 2; i++) PressAndWait(GamepadButton::B);
    WaitUntilSelected("EditButton");
}

TEST_F(GamepadPlayTest, WhoIsQuickComesToAKitAndGoesBackStepByStep) {
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    Zelk::SceneTransitionManager::Instance()->ReplaceScene("SelectPuzzle");
    WaitFor("SelectPuzzle");
    for (int i = 0; i < 2; i++) PressAndWait(GamepadButton::A);
    ASSERT_TRUE(player.Sees("LevelNameText"));
    player.Get<Selectable>("BackButton").Select();
    player.Wait(5);
    for (int i = 0; i < 2; i++) PressQuickly(GamepadButton::A);
    player.WaitSeconds(0.8);
    EXPECT_TRUE(player.Sees("EasyButton")) << "and not the kits again";
    PressAndWait(GamepadButton::B);
    for (int i = 0; i < 3; i++) PressQuickly(GamepadButton::A);
    player.WaitUntil("the kit", [&] { return bool(Scenes::TryFindFirst<PuzzleMode>()); });
}

TEST_F(GamepadPlayTest, PutsAKitTogether) {
    OpenKit("PuzzleHouse_easy", 1);
    // The next press takes the part that a hint shows.
    KitBuilder::Card first = KitBuilder::Choose(true);
    auto isNext = [&] { return EventSystem::Current()->Selected() == first->GetSceneObject(); };
    player.Get<Selectable>("HintButton").Select();
    PressAndWait(GamepadButton::A);
    EXPECT_TRUE(isNext());
    PressAndWait(GamepadButton::A);
    CarryToItsPlace(first);
    PressAndWait(GamepadButton::A);
    EXPECT_FALSE(isNext());
    // Or the one that was taken back, when there is no other to take back.
    player.Get<Selectable>("UndoButton").Select();
    PressAndWait(GamepadButton::A);
    player.WaitForTransition();
    player.Wait(5);
    EXPECT_TRUE(isNext());
    PutTogether();
    player.WaitUntil("the result", [&] { return player.Sees("ResultView/ReturnButton"); });
    player.WaitSeconds(1);
    EXPECT_TRUE(EventSystem::Current()->Selected());
    PressAndWait(GamepadButton::B);
    player.WaitForScene("Title");
}

TEST_F(GamepadPlayTest, GoesFromTrayToTray) {
    player.AddContent("scenes/TwoTrays.yaml", R"(
Kit:
  +ModelPartsBase: {CameraOrthoSize: 4}
  Seat: {model: bench, +ModelParts: }
  Shelf: {model: bench, position: [0, 1, 0], +ModelParts: }
  Cart:
    position: [0, 2, 0]
    +ModelParts: {}
    +ModelPartsBase: {CameraOrthoSize: 4, UIPriority: 1}
    Floor: {model: bench, +ModelParts: }
    Lid: {model: bench, position: [0, 1, 0], +ModelParts: }
)");
    OpenKit("TwoTrays", 1);
    PutTogether();
}

TEST_F(GamepadPlayTest, TheFirstPressOfAKeyDoesNotMeanBack) {
    Zelk::SceneTransitionManager::Instance()->ReplaceScene("SelectLayout");
    player.WaitForScene("SelectLayout");
    player.WaitSeconds(1);
    for (int i = 0; i < 2; i++) player.Press(Key::Enter);
    player.WaitForScene("Layout06_pA");
}

}  // namespace
