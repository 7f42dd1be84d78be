#include <gmock/gmock.h>

#include "Player.h"
#include "app/scenes/SceneTransitionManager.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "front_end/start/SceneChanger.h"
#include "layout_mode/EditState.h"
#include "layout_mode/NowTimeSettings.h"
#include "layout_mode/PlacedModel.h"
#include "layout_view/ViewState.h"

using namespace Engine;

namespace {

// Of the master data.
constexpr int greenValley = 3;

/// Changes the first town, and looks at what has become of it.
class LayoutEditingPlayTest : public testing::Test {
protected:
    LayoutEditingPlayTest() {
        LayoutMode::CreateParameters(greenValley)->PushScene();
        player.WaitUntil("the layout", [&] { return player.Sees("EditButton") && IsQuiet(); });
        layout = Scenes::TryFindFirst<LayoutMode>();
    }
    static bool IsQuiet() { return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow(); }

    /// The one that is nearest to that place on the board.
    Ref<PlacedModel> ModelAt(float x, float z) const {
        return *std::ranges::min_element(layout->PlacedModels(), {}, [=](const Ref<PlacedModel>& model) {
            return Distance(model->GetTransform()->Position(), Vector3{x, 0, z});
        });
    }
    static Vector2 SeenAt(Vector3 place) { return Camera::Main()->WorldToScreen(place).Xy(); }
    static Vector2 SeenAt(const Ref<PlacedModel>& model, float height = 0) {
        return SeenAt(model->GetTransform()->Position() + Vector3{0, height, 0});
    }
    /// All that an undone move brings back.
    static auto StandOf(const Ref<PlacedModel>& model) {
        return std::tuple(model->GetTransform()->Position(), model->GetTransform()->Rotation(),
                          model->rotation, model->normal, model->onUniqueId);
    }

    void Tap(Vector2 pixel) {
        player.Do(InputPlayer::Tap(pixel));
        player.WaitSeconds(0.4);
    }
    void Take(const Ref<PlacedModel>& model) {
        Tap(SeenAt(model, 3));
        ASSERT_TRUE(player.Sees("SelectedModelUI/DeleteButton"));
        ASSERT_EQ(model->mode, PlacedModel::Mode::Placing);
    }

    /// Moves the view with the stick until that place is in its middle.
    void LookAt(const std::function<Vector2()>& place) {
        for (int i = 0; i < 100; i++) {
            Vector2 way = place() - Vector2{320, 180};
            if (Length(way) < 8) return;
            player.Do(
                InputPlayer::MoveLeftStick(Normalized(way) * std::min(Length(way) / 150 + 0.2f, 1.f), 1));
        }
        ADD_FAILURE() << "The stick does not lead there.";
    }

    TemporaryDataFolder data;
    Player player{"SelectLayout", {640, 360}};
    Ref<LayoutMode> layout;
};

TEST_F(LayoutEditingPlayTest, ByTouch) {
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
    player.WaitSeconds(0.5);
    player.Look("Edit");

    // A move is taken back with everything that it has changed.
    Ref<PlacedModel> house = ModelAt(20.5f, -14.6f);
    auto before = StandOf(house);
    Take(house);
    player.Look("EditSelected");
    player.Tap("SelectedModelUI/RotateL");
    player.Tap("SelectedModelUI/RotateL");
    EXPECT_EQ(house->rotation, std::get<2>(before) + 20);
    // It stays where the finger holds it.
    Vector2 start = SeenAt(house), hold = start + Vector2{15, 25}, way{-45, 7};
    player.Do(InputPlayer::Drag(hold, hold + way, 20));
    EXPECT_LT(Distance(SeenAt(house), start + way), 1.f);
    player.WaitSeconds(0.3);
    player.Look("EditMoved");
    player.Tap("BackButton");
    EXPECT_EQ(StandOf(house), before);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
    EXPECT_FALSE(player.TryFind("SelectedModelUI"));

    // It cannot stand on a track, and says so.
    Take(house);
    EXPECT_FALSE(layout->IsBan());
    hold = SeenAt(house, 3);
    player.Do(InputPlayer::Drag(hold, hold + SeenAt({20, 0, -30}) - SeenAt(house), 20));
    player.WaitSeconds(0.3);
    EXPECT_TRUE(layout->IsBan());
    EXPECT_NE(player.TextOf("Message/Text"), "");
    player.Look("EditBanned");
    Vector2 meadow = SeenAt({-20, 0, 18});
    Tap(meadow);
    EXPECT_EQ(StandOf(house), before);
    EXPECT_FALSE(layout->IsBan());
    EXPECT_FALSE(player.TryFind("Message"));

    // Elsewhere it stays.
    Take(house);
    hold = SeenAt(house, 3);
    player.Do(InputPlayer::Drag(hold, hold + meadow - SeenAt(house), 20));
    Tap(SeenAt({30, 0, 18}));
    EXPECT_LT(Distance(house->GetTransform()->Position(), {-20, 0, 18}), 0.5f);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
    player.Look("EditPutDown");

    std::size_t count = layout->PlacedModels().size();
    Take(house);
    player.Tap("SelectedModelUI/ZoomUpButton");
    player.WaitSeconds(1.5);
    player.Look("EditZoomed");
    player.Tap("SelectedModelUI/DeleteButton");
    player.Wait(2);
    EXPECT_FALSE(house);
    EXPECT_EQ(layout->PlacedModels().size(), count - 1);

    player.Tap("ChangeEnvButton");
    player.WaitSeconds(0.5);
    player.Look("EditTime");
    player.Tap("NightToggle");
    player.WaitUntil("night", [&] {
        return NowTimeSettings::Instance()->Value().Get() == LayoutTime::Night && IsQuiet();
    });
    player.WaitSeconds(0.5);
    player.Look("EditNight");
    player.Tap("BackButton");
    player.WaitSeconds(0.5);

    EXPECT_TRUE(layout->changed);
    player.Tap("BackButton");
    player.WaitUntil("the way out", [&] { return layout->CurrentStateIs<LayoutMode::ViewState>(); });
    EXPECT_FALSE(layout->changed);
}

TEST_F(LayoutEditingPlayTest, ByGamepad) {
    player.Press(GamepadButton::Down);
    player.Wait(20);
    for (int i = 0; i < 3 && EventSystem::Current()->Selected() != player.Find("EditButton"); i++)
        player.Press(GamepadButton::Down);
    player.Press(GamepadButton::A);
    player.WaitUntil("the editor", [&] { return player.TryFind("StructureButton") != nullptr; });
    player.WaitSeconds(0.7);

    Ref<PlacedModel> house = ModelAt(-8, 3.7f);
    auto before = StandOf(house);
    LookAt([&] { return SeenAt(house, 6); });
    player.WaitSeconds(0.3);
    player.Look("PadAim");
    player.Press(GamepadButton::A);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placing);
    // It does not move by itself, whatever stands before it.
    player.WaitSeconds(0.5);
    EXPECT_LT(Distance(house->GetTransform()->Position(), std::get<0>(before)), 0.5f);
    player.Look("PadTaken");

    player.Press(GamepadButton::LeftShoulder);
    EXPECT_EQ(house->rotation, std::get<2>(before) + 10);
    LookAt([&] { return SeenAt({20, 0, 30}); });
    player.Wait(3);
    EXPECT_TRUE(layout->IsBan());
    player.Press(GamepadButton::A);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placing);
    player.Look("PadBanned");
    player.Press(GamepadButton::B);
    player.Wait(3);
    EXPECT_EQ(StandOf(house), before);

    LookAt([&] { return SeenAt(house, 6); });
    player.Press(GamepadButton::A);
    LookAt([&] { return SeenAt({-20, 0, 18}); });
    player.Press(GamepadButton::A);
    player.Wait(3);
    EXPECT_LT(Distance(house->GetTransform()->Position(), {-20, 0, 18}), 3);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
    player.Press(GamepadButton::A);
    player.Wait(20);
    player.Press(GamepadButton::X);
    player.Wait(3);
    EXPECT_FALSE(house);

    player.WaitSeconds(0.5);
    player.Press(GamepadButton::Y);
    player.WaitSeconds(0.7);
    player.Look("PadTime");
    player.Press(GamepadButton::Right);
    player.Press(GamepadButton::A);
    player.WaitUntil("the evening", [&] {
        return NowTimeSettings::Instance()->Value().Get() == LayoutTime::Evening && IsQuiet();
    });
    player.WaitSeconds(0.5);
    player.Press(GamepadButton::B);
    player.WaitSeconds(0.5);
    player.Look("PadEvening");
    player.Press(GamepadButton::B);
    player.WaitUntil("the way out", [&] { return layout->CurrentStateIs<LayoutMode::ViewState>(); });
    EXPECT_FALSE(layout->changed);
}

}  // namespace
