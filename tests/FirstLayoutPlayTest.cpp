/*
 * Plays through a first visit with simulated touches: choose a layout, pull a house and a train
 * onto the board, leave, and come back to see whether both were kept. Press goes from one screen
 * to the next and returns only when that one is ready, while PullTo drags a card from the palette
 * to a point in the world. The order of presses matters, since each expects the button that the
 * one before has brought up. Pictures are numbered on through both helpers.
 */
#include <gmock/gmock.h>

#include "Player.h"
#include "app/scenes/SceneTransitionManager.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "input/touch/ScreenUnit.h"
#include "layout_mode/LayoutMode.h"
#include "layout_mode/PlacedModel.h"
#include "layout_mode/palette/PartsUI.h"
#include "layout_view/IRail.h"
#include "layout_view/TrainController.h"

using namespace Engine;

namespace {

/// Somebody who sees the game for the first time.
class FirstLayoutPlayTest : public testing::Test {
protected:
    // Needs an open layout; there is no check for a missing one.
    static LayoutMode& Layout() { return *Scenes::TryFindFirst<LayoutMode>(); }
    void Press(const std::string& button, const std::string& next) {
        player.Tap(button);
        // A button may be visible while the scenes still change, so both conditions must hold
        // before the next tap.
        player.WaitUntil(next, [&] {
            return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow() && player.Sees(next);
        });
        player.WaitSeconds(0.7);
        // Only the part after the last slash goes into the name: "Content/Layout06_pA" as the
        // first press gives "First0Layout06_pA". Without a slash, npos + 1 is 0 and the whole name
        // stays.
        player.Look("First" + std::to_string(pictures++) + button.substr(button.rfind('/') + 1));
    }
    /// Pulls the first card of the palette to that place on the board.
    void PullTo(Vector3 place) {
        // The first card is the leftmost one. The list must not be empty, or there is no smallest
        // element to take.
        std::vector<Ref<PartsUI>> cards = Scenes::FindAll<PartsUI>();
        Ref<PartsUI> card = *std::ranges::min_element(
            cards, {}, [](const auto& each) { return each->GetTransform()->Position().x; });
        Vector2 from = Layout().uicam->WorldToScreen(card->GetTransform()->Position()).Xy();
        // Up out of the tray, and then there; it is held a little above the finger.
        float above = Zelk::ScreenUnitExt::Convert(1.2f, Zelk::ScreenUnit::CM, Zelk::ScreenUnit::Pixel);
        Touch(InputEvent::Kind::TouchDown, from);
        // Ten even steps, from a tenth of the way to the full way, with x unchanged. Sideways
        // movement begins only in the second drag.
        for (int i = 1; i <= 10; i++)
            Touch(InputEvent::Kind::TouchMove, Mix(from, {from.x, 200}, float(i) / 10));
        player.WaitSeconds(0.3);
        // The card is seen by the interface's camera, the board by the main one. The finger ends
        // 1.2 cm lower than the goal, so that the toy held above it comes to lie on the goal.
        Vector2 to = Camera::Main()->WorldToScreen(place).Xy() - Vector2{0, above};
        for (int i = 1; i <= 10; i++)
            Touch(InputEvent::Kind::TouchMove, Mix({from.x, 200}, to, float(i) / 10));
        player.WaitSeconds(0.3);
        player.Look("First" + std::to_string(pictures) + "Held");
        Touch(InputEvent::Kind::TouchUp, to);
        player.WaitSeconds(0.7);
        player.Look("First" + std::to_string(pictures++) + "Pulled");
    }

    void Touch(InputEvent::Kind kind, Vector2 point) {
        // Waiting after each event keeps the moves apart, so the drag is seen as a path and not as
        // one jump.
        Input::Send({kind, 0, 0, {point.x, point.y, 0}});
        player.Wait();
    }

    // Declared before the player, so it is there when the game starts and goes only after the game
    // has gone.
    TemporaryDataFolder data;
    Player player{"SelectLayout", {640, 360}};
    int pictures = 0;
};

TEST_F(FirstLayoutPlayTest, AHouseStandsAndATrainRunsWithinAMinute) {
    double begin = Time::UnscaledNow();
    Press("Content/Layout06_pA", "EditButton");
    std::size_t houses = Layout().PlacedModels().size();
    Press("EditButton", "StructureButton");
    Press("StructureButton", "BackButtonUp");
    PullTo({-20, 0, 16});
    Press("BackButtonUp", "Train2Button");
    Press("Train2Button", "BackButtonUp");
    PullTo({0, 0, -27.9f});
    Press("BackButtonUp", "BackButton");
    Press("BackButton", "EditButton");
    EXPECT_LT(Time::UnscaledNow() - begin, 60);

    // And they are there the next time.
    Press("BackButton", "Content/Layout06_pA");
    Press("Content/Layout06_pA", "EditButton");
    // Just one more than before: the house counts among the placed models, the train does not and
    // is looked for on its rail.
    EXPECT_EQ(Layout().PlacedModels().size(), houses + 1);
    Ref<TrainController> train = Layout().Rails()[1]->Train();
    // Stops the test here, since the next lines would use a train that is not there.
    ASSERT_TRUE(train);
    EXPECT_EQ(train->GetCount(), 2);
    EXPECT_TRUE(train->Running());
}

}  // namespace
