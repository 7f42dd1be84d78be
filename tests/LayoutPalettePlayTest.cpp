#include <gtest/gtest.h>

#include <algorithm>

#include "Player.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "layout_mode/ChangeStructureState.h"
#include "layout_mode/ChangeTrainState.h"
#include "layout_mode/PlacedModel.h"
#include "layout_mode/palette/PartsUI.h"
#include "layout_view/IRail.h"
#include "layout_view/TrainCoach.h"
#include "layout_view/TrainController.h"

using namespace Engine;

namespace {

/// Builds with what the palettes offer.
class LayoutPalettePlayTest : public testing::Test {
protected:
    LayoutPalettePlayTest() {
        player.WaitUntil("the layout", [&] { return player.Sees("EditButton"); });
        layout = Scenes::TryFindFirst<LayoutMode>();
    }

    void BuildTrain() {
        layout->GetState<LayoutMode::ChangeTrainState>().SetTargetRail(layout->Rails()[0]);
        Open<LayoutMode::ChangeTrainState>();
    }
    template <class PaletteState>
    void Open() {
        layout->PushState<PaletteState>();
        player.WaitUntil("the palette", [&] { return !Cards().empty(); });
        player.WaitSeconds(0.7);
    }
    static std::vector<Ref<PartsUI>> Cards() {
        std::vector<Ref<PartsUI>> cards = Scenes::FindAll<PartsUI>();
        std::ranges::sort(cards, {}, [](const auto& card) { return card->GetTransform()->Position().x; });
        return cards;
    }
    Vector2 PlaceOf(const Ref<PartsUI>& card) const {
        return layout->uicam->WorldToScreen(card->GetTransform()->Position()).Xy();
    }

    void Touch(InputEvent::Kind kind, Vector2 point) {
        Input::Send({kind, 0, 0, {point.x, point.y, 0}});
        finger = point;
        player.Wait();
    }
    void Down(Vector2 point) { Touch(InputEvent::Kind::TouchDown, point); }
    void MoveTo(Vector2 point, int frames = 8) {
        Vector2 from = finger;
        for (int i = 1; i <= frames; i++)
            Touch(InputEvent::Kind::TouchMove, Mix(from, point, float(i) / float(frames)));
    }
    void Up() { Touch(InputEvent::Kind::TouchUp, finger); }

    Player player{"Layout06_pA", {640, 360}};
    Ref<LayoutMode> layout;
    Vector2 finger;
};

TEST_F(LayoutPalettePlayTest, HousesByTouch) {
    std::size_t count = layout->PlacedModels().size();
    Open<LayoutMode::ChangeStructureState>();
    player.Look("PaletteHouses");
    Down(PlaceOf(Cards()[1]));
    player.WaitSeconds(0.3);
    player.Look("PaletteHold");
    MoveTo(finger + Vector2{0, 50});
    player.Look("PaletteLift");
    MoveTo({350, 165});
    player.WaitSeconds(0.3);
    player.Look("PaletteCarry");
    Up();
    EXPECT_EQ(layout->PlacedModels().size(), count + 1);
    player.WaitSeconds(0.5);
    player.Look("PalettePlaced");
}

TEST_F(LayoutPalettePlayTest, CarsByTouch) {
    BuildTrain();
    player.Look("PaletteCars");
    Down(PlaceOf(Cards()[0]));
    MoveTo(finger + Vector2{0, 50});
    MoveTo({350, 165});
    player.WaitSeconds(0.3);
    player.Look("PaletteCar");
    Up();
    player.WaitSeconds(0.7);
    player.Look("PaletteCoupled");
    EXPECT_EQ(layout->Rails()[0]->Train()->GetCount(), 2);
}

}  // namespace
