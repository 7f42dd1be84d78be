#include <gtest/gtest.h>

#include <algorithm>

#include "Player.h"
#include "app/scenes/SceneTransitionManager.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "front_end/start/SceneChanger.h"
#include "puzzle_mode/ModelParts.h"
#include "puzzle_mode/ModelPartsBase.h"
#include "puzzle_mode/PartsUI.h"
#include "puzzle_mode/PuzzleClearTimeSaveData.h"
#include "puzzle_mode/PuzzleMode.h"
#include "puzzle_mode/PuzzleModeModelPlacedManager.h"

using namespace Engine;
using PartsUI = PuzzleModePartsUI::PartsUI;

namespace {

/// Puts kits together.
class PuzzlePlayTest : public testing::Test {
protected:
    static Zelk::SceneTransitionManager& Scene() { return *Zelk::SceneTransitionManager::Instance(); }
    static const PuzzleModeModelPlacedManager& Registry() {
        return *PuzzleModeModelPlacedManager::Instance();
    }
    void WaitForScreen() {
        player.WaitUntil("the screen", [] { return !Scene().IsTransitionNow(); });
    }
    void Open(const std::string& kit, int id, int difficulty) {
        PuzzleMode::CreateParameters(kit, id, difficulty)->PushScene();
        player.WaitUntil("the kit", [&] { return player.Sees("MenuButton/ReturnButton"); });
        WaitForScreen();
        tray = player.Find("UICamera")->TryGetComponent<Camera>();
    }

    /// Those in the tray, from left to right.
    static std::vector<Ref<PartsUI>> Cards() {
        std::vector<Ref<PartsUI>> cards = Scenes::FindAll<PartsUI>();
        std::ranges::sort(cards, {}, [](const auto& card) { return card->GetTransform()->Position().x; });
        return cards;
    }
    Vector2 PlaceOf(const Ref<PartsUI>& card) const {
        return tray->WorldToScreen(card->GetTransform()->Position()).Xy();
    }
    void Touch(InputEvent::Kind kind, Vector2 point) {
        Input::Send({kind, 0, 0, {point.x, point.y, 0}});
        finger = point;
        player.Wait();
    }
    void MoveTo(Vector2 point, int frames = 8) {
        Vector2 from = finger;
        for (int i = 1; i <= frames; i++)
            Touch(InputEvent::Kind::TouchMove, Mix(from, point, float(i) / float(frames)));
    }

    void LetGo(int frames = 20) {
        Touch(InputEvent::Kind::TouchUp, finger);
        player.Wait(frames);
    }
    /// Scrolls the tray until the card is there.
    void Reach(const Ref<PartsUI>& card) {
        for (int i = 0; i < 20; i++) {
            float x = PlaceOf(card).x;
            if (x > 30 && x < 610) return;
            Touch(InputEvent::Kind::TouchDown, {320, 10});
            MoveTo({x < 320 ? 600.f : 40.f, 10}, 6);
            LetGo(40);
        }
        FAIL() << card->GetSceneObject()->Name() << " cannot be reached";
    }
    /// Out of the tray, to that distance from where it belongs.
    void Carry(const Ref<PartsUI>& card, Vector2 beside = {}) {
        Reach(card);
        Touch(InputEvent::Kind::TouchDown, PlaceOf(card));
        MoveTo(finger + Vector2{0, 60});
        Vector2 goal = Camera::Main()->WorldToScreen(card->Parts()->DummyBoundsCenter()).Xy() + beside;
        for (int i = 0; i < 3; i++) {
            player.Wait(8);
            MoveTo(finger + goal - tray->WorldToScreen(card->Parts()->BoundsCenter()).Xy());
        }
    }
    static bool IsPlaced(const Ref<ModelParts>& part) { return Registry().IsPlaced(part); }
    static bool CanBeTaken(const Ref<PartsUI>& card) {
        return !card->IsSilhouette() && Registry().IsPlacable(card->Parts());
    }

    Player player{"Option", {640, 360}};
    Ref<Camera> tray;
    Vector2 finger;
};

TEST_F(PuzzlePlayTest, Easy) {
    Open("PuzzleHouse_easy", 1, 1);
    player.WaitSeconds(1);
    player.Look("PuzzleOpen");
    int step = 0;
    for (std::vector<Ref<PartsUI>> cards = Cards(); !cards.empty(); cards = Cards()) {
        auto card = std::ranges::find_if(cards, CanBeTaken);
        ASSERT_NE(card, cards.end());
        Ref<ModelParts> part = (*card)->Parts();
        SCOPED_TRACE(part->GetSceneObject()->Name());
        Carry(*card);
        player.Look("Carry" + std::to_string(++step));
        LetGo(3);
        player.Look("Place" + std::to_string(step));
        player.Wait(20);
        ASSERT_TRUE(IsPlaced(part));
    }
    player.Look("PuzzleDone");
    player.WaitSeconds(3);
    player.Look("PuzzleResult");
}

}  // namespace
