#include <gtest/gtest.h>

#include "Player.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/ChangeStructureState.h"
#include "game/layout/building/EditState.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/cameras/VirtualCameraManager.h"

using namespace Engine;

namespace {

constexpr int greenValley = 3, playroom = 1;  // In the master data.

/// Takes toys of the first layouts into the hand with a gamepad.
class GamepadEditingPlayTest : public testing::Test {
protected:
    void Open(int board) {
        Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
        LayoutMode::CreateParameters(board)->PushScene();
        player.WaitUntil("the layout", [&] { return player.Sees("EditButton"); });
        player.WaitForTransition();
        layout = Scenes::TryFindFirst<LayoutMode>();
        player.DrawSeldom();
        player.Press(GamepadButton::Down);
        player.Wait(20);
        player.Press(GamepadButton::A);
        player.WaitUntil("the editor", [&] { return bool(player.TryFind("StructureButton")); });
        player.WaitSeconds(0.7);
        view = Eye()->Rotation();
    }
    static const Ref<Transform>& Eye() {
        return Zelk::VirtualCameraManager::Instance()->ActiveVC()->GetTransform();
    }
    void LookAt(Vector3 place, float distance = 60) {
        Eye()->SetPose(place - view * Vector3{0, 0, distance}, view);
        player.Wait(3);
    }
    void Push(const char* axis, float way, int frames) {
        auto send = [axis](float value) {
            Input::Send(InputEvent::FromText(std::string("gamepad 0 ") + axis + " " + std::to_string(value)));
        };
        send(way);
        player.Wait(frames);
        send(0);
        player.Wait(2);
    }
    Ref<PlacedModel> FindToy(std::string_view name, Vector3 near) const {
        Ref<PlacedModel> found;
        for (const Ref<PlacedModel>& toy : layout->PlacedModels())
            if (toy->GetSceneObject()->Name().starts_with(name) &&
                (!found || Distance(PlaceOf(toy), near) < Distance(PlaceOf(found), near)))
                found = toy;
        return found;
    }
    /// From so far away.
    void Take(const Ref<PlacedModel>& toy, float distance = 60) {
        LookAt(PlaceOf(toy), distance);
        player.Press(GamepadButton::A);
        player.Wait(5);
        ASSERT_EQ(toy->mode, PlacedModel::Mode::Placing);
    }
    static Vector3 PlaceOf(const Ref<PlacedModel>& toy) { return toy->GetTransform()->Position(); }

    TemporaryDataFolder data;
    Player player{"SelectLayout", {640, 360}};
    Ref<LayoutMode> layout;
    Quaternion view;
};

class ToyInHandPlayTest : public GamepadEditingPlayTest, public testing::WithParamInterface<int> {};

TEST_P(ToyInHandPlayTest, StaysWhileThePlayerLooksAround) {
    Open(GetParam());
    // With ALL_TOYS=1 in the environment all of them: that takes a while.
    std::size_t step = std::getenv("ALL_TOYS") ? 1 : 12;
    LayoutMode::Models toys(layout->PlacedModels().begin(), layout->PlacedModels().end());
    // Behind the station, from where the player looks.
    if (GetParam() == greenValley)
        std::swap(toys.front(), *std::ranges::find(toys, FindToy("lamp", {-1, 0, -9})));
    int taken = 0;
    for (std::size_t i = 0; i < toys.size(); i += step) {
        const Ref<PlacedModel>& toy = toys[i];
        Vector3 place = PlaceOf(toy);
        SCOPED_TRACE(toy->GetSceneObject()->Name() + " " + std::to_string(place.x) + " " +
                     std::to_string(place.z));
        LookAt(place);
        player.Press(GamepadButton::A);
        player.Wait(5);
        // Something else may stand before it.
        taken += toy->mode == PlacedModel::Mode::Placing;
        constexpr float trifle = 0.01f;
        EXPECT_LT(Distance(PlaceOf(toy), place), trifle) << "when it is taken";
        for (auto [axis, way] :
             {std::pair{"RightY", -1.f}, {"RightX", 1}, {"RightTrigger", 1}, {"LeftTrigger", 1}}) {
            Push(axis, way, 40);
            EXPECT_LT(Distance(PlaceOf(toy), place), trifle) << axis;
        }
        player.Press(GamepadButton::A);
        player.Wait(3);
        EXPECT_LT(Distance(PlaceOf(toy), place), trifle) << "when it is put down";
        EXPECT_EQ(toy->mode, PlacedModel::Mode::Placed);
    }
    EXPECT_GT(taken, int(toys.size() / step / 2));
}
INSTANTIATE_TEST_SUITE_P(Boards, ToyInHandPlayTest, testing::Values(greenValley, playroom));

TEST_F(GamepadEditingPlayTest, TheViewTurnsAboutTheToy) {
    Open(greenValley);
    // Between houses, which come before it.
    Ref<PlacedModel> lamp = FindToy("lamp", {-38, 0, -3});
    Take(lamp, 30);
    for (auto [axis, way] :
         {std::pair{"RightX", 1.f}, {"RightY", -1}, {"RightY", 1}, {"RightX", 1}, {"RightY", -1}})
        Push(axis, way, 45);
    EXPECT_NEAR(Distance(Eye()->Position(), PlaceOf(lamp)), 30, 1);
}

TEST_F(GamepadEditingPlayTest, AToyComesOntoARoofOnPurposeOnly) {
    Open(greenValley);
    Ref<PlacedModel> lamp = FindToy("lamp", {-1, 0, -9});
    Take(lamp);
    Push("LeftY", 1, 10);
    EXPECT_LT(PlaceOf(lamp).y, 1) << "comes out from behind the station";
    EXPECT_GT(PlaceOf(lamp).z, -6);
    for (int i = 0; i < 10 && PlaceOf(lamp).y < 3; i++) Push("LeftY", -1, 3);
    EXPECT_GT(PlaceOf(lamp).y, 3);
    EXPECT_LT(PlaceOf(lamp).z, -11);
}

// Chimneys and gables that pass the middle of the view.
TEST_F(GamepadEditingPlayTest, WallsDoNotThrowAToyAway) {
    Open(greenValley);
    Ref<PlacedModel> shop = FindToy("shop_flowers", {});
    Take(shop, 50);
    int leaps = 0;
    for (int i = 0; i < 40; i++) {
        Vector3 before = PlaceOf(shop);
        Push("LeftY", -0.6f, 1);
        leaps += Distance(PlaceOf(shop), before) > 2.5f;
    }
    EXPECT_LE(leaps, 2) << "up onto a roof, and down";
}

TEST_F(GamepadEditingPlayTest, AToyIsNeverInsideOfWhatItIsSlidThrough) {
    Open(greenValley);
    // Behind the station. Before that lies the platform, below its canopy.
    Ref<PlacedModel> postbox = FindToy("postbox", {-5, 0, -9});
    Take(postbox, 50);
    constexpr float edge = 0.05f, platform = -22;
    for (int i = 0; i < 40 && PlaceOf(postbox).z > platform; i++) {
        Push("LeftY", -0.6f, 2);
        Vector3 place = PlaceOf(postbox);
        EXPECT_FALSE(Physics::IsInside(place + Vector3{0, edge, 0}, Layers::Mask({"Default", "Parts"})))
            << place.y << " " << place.z;
    }
    EXPECT_LT(PlaceOf(postbox).z, platform);
}

TEST_F(GamepadEditingPlayTest, AToyBelowABridgeStaysThere) {
    Open(playroom);
    // Between the books and the track.
    constexpr Vector3 below{-61.5f, 0, 1};
    Ref<PlacedModel> tree = FindToy("tree_a", {});
    tree->GetTransform()->SetPosition(below);
    Take(tree);
    EXPECT_LT(Distance(PlaceOf(tree), below), 0.01f);
    player.Look("PadBelowBridge");
    Push("LeftY", 1, 1);
    EXPECT_LT(PlaceOf(tree).y, 1) << "goes on there";
    EXPECT_GT(PlaceOf(tree).z, below.z);
}

TEST_F(GamepadEditingPlayTest, AHouseComesAlongTheRimOfTheBoard) {
    Open(greenValley);
    Ref<PlacedModel> house = FindToy("house_a", {});
    Take(house);
    constexpr float right = 81.8f, near = -43.8f, far = 43.8f;
    for (auto [name, seen] : {std::pair{"an edge", Vector3{right, 0, 10}},
                              {"a round corner", {right, 0, near}},
                              {"a hill that ends there", {-70, 0, near}},
                              {"the table beside the board", {right + 7, 0, 10}}}) {
        LookAt(seen);
        Push("LeftY", -1, 3);
        Vector3 place = PlaceOf(house);
        EXPECT_LT(Distance({place.x, 0, place.z}, Vector3{std::min(seen.x, right), 0, seen.z}), 5) << name;
    }
    // Behind the trees there, and not onto them.
    for (float x : {-48.f, -40.f, -32.5f, -29.5f, -23.5f}) {
        LookAt({x, 0, far});
        Push("LeftX", 1, 1);
        EXPECT_LT(PlaceOf(house).y, 1) << x;
    }
}

TEST_F(GamepadEditingPlayTest, AQuickSecondPressTakesNothing) {
    Open(greenValley);
    auto isHolding = [this] {
        return std::ranges::any_of(layout->PlacedModels(), [](const Ref<PlacedModel>& toy) {
            return toy->mode == PlacedModel::Mode::Placing;
        });
    };
    player.Press(GamepadButton::B);
    player.WaitUntil("the view", [&] { return player.Sees("EditButton"); });
    player.WaitSeconds(0.7);
    player.Press(GamepadButton::A);
    player.Wait(20);
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.7);
    ASSERT_TRUE(layout->CurrentStateIs<LayoutMode::EditState>());
    EXPECT_FALSE(isHolding());
    player.Press(GamepadButton::A);
    player.Wait(5);
    EXPECT_TRUE(isHolding()) << "when it is meant";
}

TEST_F(GamepadEditingPlayTest, ABanIsSeenAboveTheHints) {
    Open(greenValley);
    player.Press(GamepadButton::X);
    player.WaitSeconds(1);
    player.Press(GamepadButton::A);
    player.WaitSeconds(0.5);
    ASSERT_TRUE(layout->CurrentStateIs<LayoutMode::ChangeStructureState>());
    Vector2 hint = player.PlaceOf("GamepadInformationBar");
    for (int i = 0; i < 60 && !layout->IsBan(); i++) Push("LeftY", -0.5f, 3);
    Push("RightX", 1, 40);
    Push("RightY", -1, 60);
    Push("RightTrigger", 1, 150);
    ASSERT_TRUE(layout->IsBan());
    player.Look("PadBan");
    EXPECT_GT(player.PlaceOf("SelectedModelUI/BanMark").y, hint.y + 20);
}

TEST_F(GamepadEditingPlayTest, AQuickSecondPressOpensNothing) {
    Open(greenValley);
    Ref<PlacedModel> house = FindToy("bakery", {});
    LookAt(PlaceOf(house));
    player.Press(GamepadButton::A);
    player.Wait(20);
    // Its keys lie above the hints.
    Vector2 hint = player.PlaceOf("GamepadInformationBar");
    Push("RightTrigger", 1, 90);
    player.Look("PadToyNear");
    EXPECT_GT(player.PlaceOf("SelectedModelUI/RotateL").y, hint.y + 20);

    player.Press(GamepadButton::X);
    player.Wait(20);
    player.Press(GamepadButton::X);
    player.WaitSeconds(0.5);
    EXPECT_FALSE(house);
    EXPECT_TRUE(layout->CurrentStateIs<LayoutMode::EditState>());
    player.Press(GamepadButton::X);
    player.WaitSeconds(0.5);
    EXPECT_TRUE(layout->CurrentStateIs<LayoutMode::ChangeStructureState>()) << "when it is meant";
}

}  // namespace
