#include <gmock/gmock.h>

#include "Player.h"
#include "TownBuilder.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/device/Application.h"
#include "engine/device/TemporaryDataFolder.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/physics/Physics.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/Renderer.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "engine/ui/events/EventSystem.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/PlacedModel.h"
#include "game/layout/building/EditState.h"
#include "game/layout/watching/ViewState.h"
#include "game/railway/IRail.h"
#include "game/railway/NowTimeSettings.h"
#include "game/railway/TrainCoach.h"
#include "game/railway/TrainController.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;

namespace {

constexpr int greenValley = 3;  // In the master data.

/// Changes the first town as a player does, and looks at what has become of it.
class LayoutEditingPlayTest : public testing::Test {
protected:
    LayoutEditingPlayTest() { Open(); }

    void Open() {
        LayoutMode::CreateParameters(greenValley)->PushScene();
        player.WaitUntil("the layout", [&] { return player.Sees("EditButton") && IsQuiet(); });
        layout = Scenes::TryFindFirst<LayoutMode>();
    }
    static bool IsQuiet() { return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow(); }
    void WaitForTime(LayoutTime time) {
        player.WaitUntil("another time of day",
                         [&] { return NowTimeSettings::Instance()->Value().Get() == time && IsQuiet(); });
        player.WaitSeconds(0.3);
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
    /// All that is saved.
    auto Town() const {
        std::vector<std::tuple<int, std::int64_t, Vector3, float>> structures;
        for (const Ref<PlacedModel>& model : layout->PlacedModels())
            structures.emplace_back(model->itemId, model->uniqueId, model->GetTransform()->Position(),
                                    model->rotation);
        std::vector<int> cars;
        for (const Ref<TrainController>& train : layout->GetTrains())
            for (const Ref<TrainCoach>& car : train->GetTrainCoachs()) cars.push_back(car->Id);
        return std::pair(structures, cars);
    }

    void Tap(Vector2 pixel) {
        player.Do(InputPlayer::Tap(pixel));
        player.WaitSeconds(0.3);
    }
    /// Like small fingers. What has come under them by then takes no notice.
    void TapTwice(const std::string& key) {
        Vector2 place = player.PlaceOf(key);
        player.Tap(key);
        player.Wait(20);
        player.Do(InputPlayer::Tap(place, 3));
    }
    void OpenEditor() {
        player.Tap("EditButton");
        player.WaitUntil("the editor", [&] { return player.Sees("StructureButton"); });
        player.WaitSeconds(0.3);
    }
    Ref<PlacedModel> FindModel(std::string_view name) const {
        return *std::ranges::find_if(layout->PlacedModels(), [&](const Ref<PlacedModel>& model) {
            return model->GetSceneObject()->Name().starts_with(name);
        });
    }
    /// Onto the top of another one.
    static void Stack(const Ref<PlacedModel>& model, const Ref<PlacedModel>& below) {
        model->GetTransform()->SetPosition(below->GetTransform()->Position() + Vector3{0, 30, 0});
        LayoutPlacing::Land(model);
    }
    void Take(const Ref<PlacedModel>& model, float height = 3) {
        Tap(SeenAt(model, height));
        ASSERT_TRUE(player.Sees("SelectedModelUI/DeleteButton"));
        ASSERT_EQ(model->mode, PlacedModel::Mode::Placing);
    }
    void Move(const Ref<PlacedModel>& model, Vector3 place) {
        Vector2 hold = SeenAt(model, 3);
        player.Do(InputPlayer::Drag(hold, hold + SeenAt(place) - SeenAt(model), 15));
        player.WaitSeconds(0.2);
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
    static constexpr Vector3 meadow{-20, 0, 18}, otherMeadow{12, 0, 18}, track{-10, 0, -30};
};

TEST_F(LayoutEditingPlayTest, ATownByTouch) {
    OpenEditor();
    player.Look("Edit");
    EXPECT_TRUE(player.Sees("EditButtons/Board")) << "takes what is touched between its keys";

    player.Tap("StructureButton");
    std::size_t count = layout->PlacedModels().size();
    TownBuilder(player).Bring(1, meadow);
    ASSERT_EQ(layout->PlacedModels().size(), count + 1);
    player.Tap("BackButtonUp");
    player.WaitSeconds(0.5);

    // A move is taken back with everything that it has changed.
    Ref<PlacedModel> house = layout->PlacedModels().back();
    auto before = StandOf(house);
    Take(house);
    player.Look("EditSelected");
    // The key does not run away from the finger.
    Vector2 key = player.PlaceOf("SelectedModelUI/RotateL");
    for (int i = 0; i < 2; i++) Tap(key);
    EXPECT_EQ(house->rotation, std::get<2>(before) + 20);
    EXPECT_LT(Distance(player.PlaceOf("SelectedModelUI/RotateL"), key), 0.5f);
    // It stays where the finger holds it.
    Vector2 start = SeenAt(house), hold = start + Vector2{18, 18}, way{40, -3};
    player.Do(InputPlayer::Drag(hold, hold + way, 20));
    EXPECT_LT(Distance(SeenAt(house), start + way), 1);
    player.Look("EditMoved");
    player.Tap("BackButton");
    EXPECT_EQ(StandOf(house), before);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
    EXPECT_FALSE(player.TryFind("SelectedModelUI"));

    // It cannot stand on a track, and says so.
    player.WaitSeconds(0.3);
    Take(house);
    EXPECT_FALSE(layout->IsBan());
    Move(house, track);
    EXPECT_TRUE(layout->IsBan());
    EXPECT_EQ(player.TextOf("Message/Text"), "It cannot go there");
    player.Look("EditBanned");
    Tap(SeenAt({0, 0, 60}));
    EXPECT_EQ(StandOf(house), before);
    EXPECT_FALSE(layout->IsBan());
    EXPECT_FALSE(player.TryFind("Message"));

    // The game may die in the background.
    Take(house);
    Move(house, track);
    Application::SetPaused(true);
    Application::SetPaused(false);
    auto saved = LayoutModeSaveDataManager::GetInstance(greenValley)->Load(greenValley);
    EXPECT_EQ(saved->StructuresDecoded().items.back().position, std::get<0>(before));

    Take(house);
    Move(house, otherMeadow);
    Tap(SeenAt({0, 0, 60}));
    EXPECT_LT(Distance(house->GetTransform()->Position(), otherMeadow), 0.6f);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
    player.Look("EditPutDown");

    Ref<PlacedModel> first = layout->PlacedModels().front();
    Take(first);
    player.Tap("SelectedModelUI/ZoomUpButton");
    player.WaitSeconds(1);
    player.Look("EditZoomed");
    player.Tap("SelectedModelUI/DeleteButton");
    player.WaitSeconds(0.5);
    EXPECT_FALSE(first);
    EXPECT_EQ(layout->PlacedModels().size(), count);

    player.Tap("Train2Button");
    TownBuilder(player).Bring(0, {0, 1, -30});
    player.Look("EditTrain");
    EXPECT_EQ(layout->Rails()[1]->Train()->GetCount(), 2) << "with its tail";
    player.Tap("BackButtonUp");
    player.WaitSeconds(0.5);

    TapTwice("ChangeEnvButton");
    player.WaitSeconds(0.4);
    player.Look("EditTime");
    player.Press(GamepadButton::Down);
    player.Wait(3);
    EXPECT_EQ(EventSystem::Current()->Selected(), player.Find("DayTimeToggle")) << "takes up the gamepad";
    player.Tap("NightToggle");
    WaitForTime(LayoutTime::Night);
    player.Look("EditNight");
    player.Tap("BackButton");
    player.WaitSeconds(Input::doubleClick);

    player.Tap("BackButton");
    player.WaitUntil("the way out", [&] { return layout->CurrentStateIs<LayoutMode::ViewState>(); });
    EXPECT_FALSE(layout->changed);
    auto town = Town();
    // Who is in a hurry need not press twice.
    player.WaitUntil("the way back", [&] { return player.Sees("BackButton"); });
    player.WaitSeconds(Input::doubleClick);
    player.Tap("BackButton");
    player.WaitForScene("SelectLayout");
    Open();
    EXPECT_EQ(Town(), town);
    EXPECT_EQ(NowTimeSettings::Instance()->Value().Get(), LayoutTime::Night);
    player.Look("EditCameBack");
}

TEST_F(LayoutEditingPlayTest, TheMagnifierShowsAPostboxAndAHouseInTheHandLeavesRoomForTheEye) {
    OpenEditor();
    const Ref<Transform>& eye = Camera::Main()->GetTransform();
    auto isSeen = [&](const Ref<PlacedModel>& model) {
        Vector3 way = model->GetTransform()->Position() + Vector3{0, 0.3f, 0} - eye->Position();
        return !Physics::RaycastAny({eye->Position(), way},
                                    {.layers = Layers::Mask({"Default", "Parts"}), .length = Length(way)});
    };
    Ref<PlacedModel> postbox = FindModel("postbox");
    Take(postbox, 0.7f);
    TapTwice("SelectedModelUI/ZoomUpButton");
    player.WaitSeconds(2);
    EXPECT_EQ(postbox->mode, PlacedModel::Mode::Placing);
    player.Look("EditPostbox");
    EXPECT_TRUE(isSeen(postbox));
    EXPECT_LT(Distance(eye->Position(), postbox->GetTransform()->Position()), 10);
    player.Tap("BackButton");
    player.WaitSeconds(0.5);

    player.Tap("StructureButton");
    TownBuilder builder(player);
    builder.WaitForPalette();
    TownBuilder::Card card = builder.Cards().at(1);
    builder.Take(card);
    for (Vector2 place : {Vector2{320, 180}, {320, 100}, {100, 200}, {600, 300}, {320, 180}}) {
        builder.CarryTo(place);
        EXPECT_FALSE(Zelk::GetRendererBounds(card->SelectedObject()).Contains(eye->Position()))
            << place.x << " " << place.y;
        player.Look("EditNear" + std::to_string(int(place.x + place.y)));
    }
}

TEST_F(LayoutEditingPlayTest, ADoubleTapOnTheBinTakesNoNeighbour) {
    OpenEditor();
    Ref<PlacedModel> house = FindModel("bakery");
    Take(house);
    // Below the key.
    Ref<PlacedModel> neighbour = FindModel("shop_flowers");
    Vector2 bin = player.PlaceOf("SelectedModelUI/DeleteButton");
    Ray ray = Camera::Main()->ScreenToRay(bin);
    neighbour->GetTransform()->SetPosition(ray.At(ray.origin.y / -ray.direction.y) - Vector3{0, 0, 2});
    TapTwice("SelectedModelUI/DeleteButton");
    player.WaitSeconds(0.5);
    EXPECT_FALSE(house);
    EXPECT_EQ(neighbour->mode, PlacedModel::Mode::Placed);
    Tap(bin);
    EXPECT_EQ(neighbour->mode, PlacedModel::Mode::Placing) << "when it is meant";
}

TEST_F(LayoutEditingPlayTest, AToyInTheHandIsSeenFromNearAndFarFromEverySide) {
    OpenEditor();
    Zelk::VirtualCameraManager& manager = *Zelk::VirtualCameraManager::Instance();
    auto eye = [&] { return manager.ActiveVC()->GetTransform(); };
    auto turnWheel = [&](float notches) {
        Input::Send({InputEvent::Kind::MouseMove, 0, 0, {320, 180, 0}});
        player.Wait(2);
        Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, notches, 0}});
        player.WaitSeconds(0.5);
    };
    Ref<PlacedModel> lamp = FindModel("lamp");
    lamp->GetTransform()->SetPosition(meadow);
    for (float pitch : {84.f, 36.f}) {
        SCOPED_TRACE(pitch);
        Quaternion view = Quaternion::Euler({pitch, 0, 0});
        eye()->SetPose(meadow - view * Vector3{0, 0, 40}, view);
        player.Wait(2);
        Take(lamp, 2);
        player.WaitSeconds(0.3);
        player.Tap("SelectedModelUI/ZoomUpButton");
        player.WaitSeconds(2);
        player.Look("EditLamp" + std::to_string(int(pitch)));
        float near = Distance(eye()->Position(), meadow);
        EXPECT_LT(near, 25);
        turnWheel(-3);
        EXPECT_GT(Distance(eye()->Position(), meadow), 1.3f * near);

        // The gamepad brings it into the middle, and not the view down to the ground.
        Move(lamp, meadow + Vector3{3, 0, 3});
        Vector3 stand = lamp->GetTransform()->Position();
        float angle = eye()->Rotation().ToEuler().x;
        player.Press(GamepadButton::Down);
        player.Wait(20);
        EXPECT_LT(Distance(SeenAt(lamp), {320, 180}), 5);
        EXPECT_LT(Distance(lamp->GetTransform()->Position(), stand), 0.5f)
            << "that press has moved it a little";
        EXPECT_NEAR(eye()->Rotation().ToEuler().x, angle, 0.1f);
        player.Press(GamepadButton::B);
        player.Wait(20);
        lamp->GetTransform()->SetPosition(meadow);
    }
}

TEST_F(LayoutEditingPlayTest, TheViewStepsBackFromAHouseOnlyWhenItIsCarriedOrTurned) {
    OpenEditor();
    const Ref<Transform>& eye = Zelk::VirtualCameraManager::Instance()->ActiveVC()->GetTransform();
    Ref<PlacedModel> house = FindModel("bakery");
    eye->SetPosition(Zelk::GetRendererBounds(house).center - eye->Forward() * 30);
    auto comeNearer = [&](int notches) {
        for (int i = 0; i < notches; i++) {
            Input::Send({InputEvent::Kind::MouseMove, 0, 0, {320, 180, 0}});
            Input::Send({InputEvent::Kind::Wheel, 0, 0, {0, 1, 0}});
            player.Wait(6);
        }
        player.WaitSeconds(1);
    };
    comeNearer(12);
    const Vector3 near = eye->Position();
    player.Look("EditNearHouse");
    auto wayBack = [&] { return Dot(near - eye->Position(), eye->Forward()); };
    Tap({320, 180});
    ASSERT_EQ(house->mode, PlacedModel::Mode::Placing);
    player.WaitSeconds(1);
    player.Look("EditTakenFromNear");
    EXPECT_LT(Distance(eye->Position(), near), 0.01f);
    comeNearer(12);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placing);
    EXPECT_NEAR(wayBack(), 0, 0.1f) << "does not come into it";

    auto isHeld = [&](Vector2 finger) {
        return Physics::RaycastAny(Camera::Main()->ScreenToRay(finger),
                                   {.layers = Layers::Mask({"Placing"})});
    };
    player.Tap("SelectedModelUI/RotateL");
    player.WaitSeconds(1);
    player.Look("EditTurnedFromNear");
    EXPECT_GT(wayBack(), 3);
    EXPECT_TRUE(isHeld({320, 180})) << "is still seen there";

    player.Tap("BackButton");
    eye->SetPosition(near);
    player.WaitSeconds(1);
    Tap({320, 180});
    player.PutFinger({320, 180});
    player.MoveFinger({300, 190}, 60);
    player.Look("EditCarriedFromNear");
    EXPECT_GT(wayBack(), 3);
    EXPECT_TRUE(isHeld(player.Finger())) << "is still below the finger";
    player.LiftFinger();
}

TEST_F(LayoutEditingPlayTest, AToyWithoutAModelLeavesTheViewWhereItIs) {
    OpenEditor();
    Ref<PlacedModel> house = FindModel("bakery");
    Take(house);
    Vector3 eye = Camera::Main()->GetTransform()->Position();
    for (const Ref<Renderer>& renderer : house->GetSceneObject()->GetComponentsInChildren<Renderer>())
        DestroyNow(renderer);
    player.WaitSeconds(0.3);
    EXPECT_EQ(Camera::Main()->GetTransform()->Position(), eye);
    player.Tap("SelectedModelUI/ZoomUpButton");
    player.WaitSeconds(2);
    EXPECT_LT(Distance(Camera::Main()->GetTransform()->Position(), house->GetTransform()->Position()), 60);
}

TEST_F(LayoutEditingPlayTest, TheFrameOfAToyFitsAWindowThatChanges) {
    OpenEditor();
    Ref<PlacedModel> house = FindModel("bakery");
    auto keys = [&] {
        return player.PlaceOf("SelectedModelUI/RotateR") - player.PlaceOf("SelectedModelUI/ZoomUpButton");
    };
    Take(house);
    Vector2 before = keys();
    Device::Current().SetResolution({1280, 720}, false);
    player.WaitSeconds(0.3);
    player.Look("EditLargerWindow");
    EXPECT_LT(Distance(keys(), 2 * before), 4);
}

TEST_F(LayoutEditingPlayTest, WhoDragsTheMapFromNearDrivesOverHouses) {
    OpenEditor();
    const Ref<Transform>& eye = Camera::Main()->GetTransform();
    Ref<PlacedModel> bakery = FindModel("bakery"), lady = FindModel("person");
    lady->GetTransform()->SetPosition(bakery->GetTransform()->Position() + Vector3{0, 0, -8});
    Take(lady, 0.9f);
    player.Tap("SelectedModelUI/ZoomUpButton");
    player.WaitSeconds(2);
    player.Tap("BackButton");
    player.WaitSeconds(0.5);
    float height = eye->Position().y, highest = 0;
    Bounds walls = Zelk::GetRendererBounds(bakery);
    walls.extents = walls.extents * 0.7f;
    for (int i = 0; i < 5; i++) {
        player.PutFinger({320, 280});
        for (float y = 280; y > 100; y -= 10) {
            player.MoveFinger({320, y}, 1);
            EXPECT_FALSE(walls.Contains(eye->Position())) << i << " " << y;
            highest = std::max(highest, eye->Position().y);
        }
        player.Look("EditOverBakery" + std::to_string(i));
        player.LiftFinger();
    }
    player.WaitSeconds(2);
    EXPECT_GT(highest, height + 3);
    EXPECT_NEAR(eye->Position().y, height, 0.1f);
}

TEST_F(LayoutEditingPlayTest, WhatStandsOnAHouseGoesWithIt) {
    OpenEditor();
    Ref<PlacedModel> shop = FindModel("shop_flowers"), postbox = FindModel("postbox");
    constexpr float flatRoof = 7;
    Vector3 up{2, flatRoof, 0};
    postbox->GetTransform()->SetPosition(shop->GetTransform()->Position() + up);
    LayoutPlacing::Land(postbox);
    up.y = postbox->GetTransform()->Position().y;
    ASSERT_GT(up.y, 4);
    auto before = StandOf(postbox);

    Take(shop);
    Move(shop, meadow);
    EXPECT_LT(Distance(postbox->GetTransform()->Position(), shop->GetTransform()->Position() + up), 0.2f);
    player.Tap("SelectedModelUI/RotateL");
    EXPECT_EQ(postbox->rotation, std::get<2>(before) + 10);
    player.Look("EditCarriedAlong");
    player.Tap("BackButton");
    EXPECT_EQ(StandOf(postbox), before);
    EXPECT_EQ(postbox->mode, PlacedModel::Mode::Placed);

    player.WaitSeconds(0.3);
    Take(shop);
    player.Tap("SelectedModelUI/DeleteButton");
    EXPECT_NEAR(postbox->GetTransform()->Position().y, 0, 0.3f);
    EXPECT_EQ(postbox->mode, PlacedModel::Mode::Placed);
}

TEST_F(LayoutEditingPlayTest, WhatStandsOnAModelMindsTheTracks) {
    OpenEditor();
    // Where only small things may stand.
    Vector3 besideTrack{15, 0, 22.3f};
    Ref<PlacedModel> postbox = FindModel("postbox"), tower = FindModel("watertower"),
                     tree = FindModel("tree_a");
    postbox->GetTransform()->SetPosition(meadow);
    Stack(tree, postbox);
    auto before = StandOf(tree);
    Take(postbox, 0.7f);
    Move(postbox, besideTrack);
    EXPECT_TRUE(layout->IsBan());
    player.Look("EditBannedByRider");
    Tap(SeenAt({0, 0, 60}));
    EXPECT_EQ(StandOf(tree), before);

    tower->GetTransform()->SetPosition(besideTrack);
    Stack(tree, tower);
    Take(tower);
    EXPECT_FALSE(layout->IsBan()) << "high above the trains";
    player.Tap("SelectedModelUI/DeleteButton");
    player.WaitSeconds(0.3);
    Vector3 place = tree->GetTransform()->Position();
    EXPECT_NEAR(place.y, 0, 0.5f);
    EXPECT_LT(Distance(place, besideTrack), 12);
    LayoutPlacing::RequirePlacingModel(tree->GetSceneObject(), false);
    Physics::UpdateTriggers();
    EXPECT_FALSE(tree->Colliding());
}

TEST_F(LayoutEditingPlayTest, TwoFingersLookCloserAndLeaveAHouseInTheHand) {
    OpenEditor();
    Ref<PlacedModel> house = FindModel("bakery");
    auto stand = StandOf(house);
    Take(house);
    auto touch = [&](int finger, const char* what, Vector2 place) {
        Input::Send(InputEvent::FromText("touch " + std::to_string(finger) + " " + what + " " +
                                         std::to_string(place.x) + " " + std::to_string(place.y)));
        player.Wait();
    };
    // Each finger may touch it, or what lies around its frame.
    for (const auto& [first, second] :
         {std::pair(true, true), {true, false}, {false, true}, {false, false}}) {
        SCOPED_TRACE(std::to_string(first) + std::to_string(second));
        Vector2 there = SeenAt(house, 2), a = there, b = there + Vector2{0, 60}, apart{0, 90};
        if (!second) b = there + Vector2{150, 0}, apart = {90, 0};
        if (!first) a = there + Vector2{150, 0}, apart = {-90, 0};
        if (!first && !second) a = {30, 200}, b = {400, 200}, apart = {150, 0};
        float distance = Camera::Main()->GetTransform()->Position().y;
        touch(0, "down", a);
        touch(1, "down", b);
        for (int i = 1; i <= 10; i++) touch(1, "move", b + apart * (float(i) / 10));
        touch(0, "up", a);
        touch(1, "up", b + apart);
        EXPECT_LT(Camera::Main()->GetTransform()->Position().y, distance - 0.5f);
        EXPECT_EQ(house->mode, PlacedModel::Mode::Placing);
        EXPECT_EQ(StandOf(house), stand);
    }
    player.Look("EditPinched");
    Tap({320, 10});
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
}

TEST_F(LayoutEditingPlayTest, TheFirstTownComesBackWhenThePlayerSaysSo) {
    auto first = Town();
    player.Tap("EditButton");
    player.WaitUntil("the editor", [&] { return player.Sees("AllDeleteButton"); });
    player.WaitSeconds(0.4);
    Take(layout->PlacedModels().front());
    player.Tap("SelectedModelUI/DeleteButton");
    player.WaitSeconds(0.4);
    layout->changed = false;
    for (const char* answer : {"CancelButton", "OKButton"}) {
        EXPECT_NE(Town(), first);
        player.Tap("AllDeleteButton");
        player.WaitUntil("the question", [&] { return player.Sees(answer); });
        player.WaitSeconds(0.3);
        player.Look("EditClear");
        EXPECT_FALSE(layout->changed);
        player.Tap(answer);
        player.WaitSeconds(0.5);
    }
    player.WaitUntil("the first town", [&] { return IsQuiet() && Town() == first; });
    EXPECT_TRUE(layout->changed);
    player.WaitSeconds(0.3);
    player.Look("EditCleared");
}

TEST_F(LayoutEditingPlayTest, ATownByGamepad) {
    player.Press(GamepadButton::Down);
    player.Wait(20);
    // The stick moves the view, and the directions what is selected.
    auto view = [] { return Camera::Main()->GetTransform()->Position(); };
    Ref<SceneObject> selected = EventSystem::Current()->Selected();
    Vector3 before = view();
    player.Do(InputPlayer::MoveLeftStick({0, 1}, 20));
    EXPECT_GT(Distance(view(), before), 5);
    EXPECT_EQ(EventSystem::Current()->Selected(), selected);
    before = view();
    for (GamepadButton button : {GamepadButton::Right, GamepadButton::Down}) player.Press(button);
    EXPECT_EQ(view(), before);
    player.Press(GamepadButton::A);
    player.WaitUntil("the editor", [&] { return player.TryFind("StructureButton") != nullptr; });
    player.WaitSeconds(0.7);

    Ref<PlacedModel> house = layout->PlacedModels()[4];
    auto stand = StandOf(house);
    LookAt([&] { return SeenAt(house, 4); });
    player.WaitSeconds(0.3);
    player.Look("PadAim");
    player.Press(GamepadButton::A);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placing);
    // It does not move by itself, whatever stands before it.
    player.WaitSeconds(0.4);
    EXPECT_LT(Distance(house->GetTransform()->Position(), std::get<0>(stand)), 0.5f);
    player.Look("PadTaken");

    player.Press(GamepadButton::LeftShoulder);
    EXPECT_EQ(house->rotation, std::get<2>(stand) + 10);
    LookAt([] { return SeenAt({20, 0, 30}); });
    player.Wait(3);
    EXPECT_TRUE(layout->IsBan());
    player.Press(GamepadButton::A);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placing);
    player.Look("PadBanned");
    player.Press(GamepadButton::B);
    player.Wait(3);
    EXPECT_EQ(StandOf(house), stand);

    LookAt([&] { return SeenAt(house, 4); });
    player.Press(GamepadButton::A);
    LookAt([] { return SeenAt(meadow); });
    player.Press(GamepadButton::A);
    player.Wait(3);
    EXPECT_LT(Distance(house->GetTransform()->Position(), meadow), 3);
    EXPECT_EQ(house->mode, PlacedModel::Mode::Placed);
    player.Press(GamepadButton::A);
    player.Wait(20);
    player.Press(GamepadButton::X);
    player.Wait(3);
    EXPECT_FALSE(house);

    player.WaitSeconds(0.5);
    player.Press(GamepadButton::Y);
    player.WaitSeconds(0.5);
    player.Look("PadTime");
    player.Press(GamepadButton::Right);
    player.Press(GamepadButton::A);
    WaitForTime(LayoutTime::Evening);
    player.Press(GamepadButton::B);
    player.WaitSeconds(Input::doubleClick);
    player.Look("PadEvening");
    player.Press(GamepadButton::B);
    player.WaitUntil("the way out", [&] { return layout->CurrentStateIs<LayoutMode::ViewState>(); });
    EXPECT_FALSE(layout->changed);
}

}  // namespace
