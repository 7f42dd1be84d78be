#include "Pages.h"

#include "KitBuilder.h"
#include "TownBuilder.h"
#include "engine/input/Input.h"
#include "engine/input/InputEvent.h"
#include "engine/input/InputPlayer.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/RectTransform.h"
#include "engine/scene/Scene.h"
#include "engine/ui/controls/Selectable.h"
#include "game/common/scenes/SceneChanger.h"
#include "game/layout/LayoutMode.h"
#include "game/layout/PlacedModel.h"
#include "game/puzzle/PuzzleMode.h"
#include "game/railway/TrainCoach.h"
#include "zelk/app/scenes/SceneTransitionManager.h"
#include "zelk/input/cameras/VirtualCameraManager.h"
#include "zelk/scene_objects/BoundsExt.h"

using namespace Engine;

namespace {

void Press(Player& player, const std::string& button, const std::string& next) {
    player.Tap(button);
    player.WaitUntil(next, [&] { return player.Sees(next); });
    player.WaitSeconds(1);
}

void OpenLayout(Player& player) {
    constexpr int greenValley = 3;  // In the master data.
    LayoutMode::CreateParameters(greenValley)->PushScene();
    player.WaitUntil("the layout", [&] { return player.Sees("EditButton"); });
    player.WaitForTransition();
    player.WaitSeconds(1);
}

void OpenEditor(Player& player) {
    OpenLayout(player);
    Press(player, "EditButton", "StructureButton");
}

/// Where a finger leaves free what a button shows: so far from its middle to its right and upper edge.
Vector2 PartOf(const Player& player, const std::string& button, Vector2 share) {
    const RectTransform& rect = player.Get<RectTransform>(button);
    Vector2 place = rect.Rect().Center() + rect.Rect().Size() * 0.5f * share;
    return rect.LocalToWorld().Point({place.x, place.y, 0}).Xy();
}
Vector2 LowerPartOf(const Player& player, const std::string& button) {
    return PartOf(player, button, {0.6f, -0.6f});
}
/// For a hand from above.
Vector2 UpperPartOf(const Player& player, const std::string& button) {
    return PartOf(player, button, {0, 0.75f});
}

/// Holds the first toy of the palette over the layout. Returns where the finger is.
Vector2 PullOut(Player& player, const std::string& button, Vector2 share) {
    Press(player, button, "BackButtonUp");
    TownBuilder builder(player);
    builder.Take(builder.Cards().front());
    player.MoveFinger(Camera::Main()->TargetSize() * share);
    player.WaitSeconds(0.5);
    return player.Finger();
}

Vector2 LookAround(Player& player) {
    OpenLayout(player);
    return player.PlaceOf("Center");
}

Vector2 Cameras(Player& player) {
    OpenLayout(player);
    return UpperPartOf(player, "TrainCameraButton");
}

Vector2 Walk(Player& player) {
    OpenLayout(player);
    Press(player, "CameramanCameraButton", "Joystick");
    return player.PlaceOf("Joystick");
}

Vector2 Edit(Player& player) {
    OpenLayout(player);
    return UpperPartOf(player, "EditButton");
}

Vector2 Build(Player& player) {
    OpenEditor(player);
    return PullOut(player, "StructureButton", {0.7f, 0.32f});
}

Vector2 Turn(Player& player) {
    OpenEditor(player);
    const LayoutMode& layout = *Scenes::TryFindFirst<LayoutMode>();
    // A house in the middle of the board, and neither the station nor a bush.
    auto distance = [](const Ref<PlacedModel>& model) {
        Vector3 size = Zelk::GetRendererBounds(model).Size();
        bool isHouse = size.y > 6 && size.x > 6 && size.x < 16 && size.z < 16;
        Vector3 place = model->GetTransform()->Position();
        return Length(Vector3{place.x, 0, place.z}) + (isHouse ? 0 : 1000);
    };
    const auto& models = layout.PlacedModels();
    Ref<PlacedModel> house = *std::ranges::min_element(models, {}, distance);
    // Its keys are around it then, and not around half of the town.
    Zelk::VirtualCameraManager::Instance()->ChangeLookAt(house->GetTransform()->Position(), 0);
    Scenes::TryFindFirst<LayoutMode>()->StartMapCamera();
    Zelk::VirtualCameraManager::Instance()->MapCameraZoomUp(Zelk::GetRendererBounds(house));
    player.WaitSeconds(1.5);
    Vector2 place = Camera::Main()->WorldToScreen(house->GetTransform()->Position() + Vector3{0, 2, 0}).Xy();
    player.Do(InputPlayer::Tap(place, 3));
    player.WaitUntil("the keys", [&] { return player.Sees("RotateR"); });
    player.WaitSeconds(0.5);
    return PartOf(player, "RotateR", {0.3f, -0.9f});
}

Vector2 Couple(Player& player) {
    OpenEditor(player);
    return PullOut(player, "Train2Button", {0.5f, 0.3f});
}

Vector2 Evening(Player& player) {
    OpenEditor(player);
    Press(player, "ChangeEnvButton", "EveningToggle");
    player.Tap("EveningToggle");
    player.WaitSeconds(2);
    return UpperPartOf(player, "EveningToggle");
}

/// The house, with its floor and a few walls.
void OpenKit(Player& player) {
    PuzzleMode::CreateParameters("PuzzleHouse_easy", 1, 1)->PushScene();
    player.WaitUntil("the kit", [&] { return player.Sees("HintButton"); });
    player.WaitForTransition();
    KitBuilder(player).Solve(3);
    player.WaitSeconds(2);
}

Vector2 Carry(Player& player) {
    OpenKit(player);
    KitBuilder builder(player);
    builder.Carry(KitBuilder::Choose(true), Vector2{0.14f, 0.08f} * Camera::Main()->TargetSize());
    player.WaitSeconds(0.5);
    return player.Finger();
}

Vector2 TurnKit(Player& player) {
    OpenKit(player);
    return PartOf(player, "RotateRightButton", {-0.6f, -0.7f});
}

Vector2 Hint(Player& player) {
    OpenKit(player);
    return PartOf(player, "HintButton", {-0.7f, -0.2f});
}

void OpenGallery(Player& player) {
    Zelk::SceneTransitionManager::Instance()->PushScene("Gallary");
    player.WaitUntil("the gallery", [&] {
        return !Zelk::SceneTransitionManager::Instance()->IsTransitionNow() && player.Sees("Item0");
    });
    player.WaitSeconds(1);
}

void LookAtCar(Player& player) {
    OpenGallery(player);
    Press(player, "Item0", "ArrowR");
    player.WaitUntil("the car", [] { return Scenes::TryFindFirst<TrainCoach>() != nullptr; });
    player.WaitSeconds(1);
}

Vector2 ChooseTrain(Player& player) {
    OpenGallery(player);
    return LowerPartOf(player, "Item0");
}

Vector2 TurnTrain(Player& player) {
    LookAtCar(player);
    return Camera::Main()->TargetSize() * Vector2{0.5f, 0.45f};
}

Vector2 NextCar(Player& player) {
    LookAtCar(player);
    return PartOf(player, "ArrowR", {-0.4f, -0.4f});
}

// The same for players with a gamepad.

void PickUpGamepad(Player& player) {
    player.WaitSeconds(0.5);  // The last touch is forgotten.
    Input::Send(InputEvent::FromText("gamepad 0 connect Some Controller"));
    player.Press(GamepadButton::Up);
    player.WaitSeconds(1);
}

/// Plays up to that screen and selects the control there.
std::function<Vector2(Player&)> Select(const std::function<void(Player&)>& open, const std::string& control) {
    return [=](Player& player) {
        open(player);
        PickUpGamepad(player);
        player.Get<Selectable>(control).Select();
        player.WaitSeconds(1);
        return player.PlaceOf(control);
    };
}

Vector2 TurnWithGamepad(Player& player) {
    Turn(player);
    PickUpGamepad(player);
    return Camera::Main()->TargetSize() / 2;
}

Vector2 CoupleWithGamepad(Player& player) {
    OpenEditor(player);
    PickUpGamepad(player);
    player.Press(GamepadButton::RightShoulder);
    TownBuilder(player).WaitForPalette();
    player.Press(GamepadButton::A);
    player.WaitSeconds(1);
    return Camera::Main()->TargetSize() / 2;
}

}  // namespace

const std::vector<Page>& AllPages() {
    static const std::vector<Page> pages{
        {.name = "LookAround", .play = LookAround, .isSwipe = true},
        {.name = "Cameras", .play = Cameras, .zoom = 1.6f, .turn = 180},
        {.name = "Walk", .play = Walk},
        {.name = "Edit", .play = Edit, .zoom = 1.6f, .turn = 180},
        {.name = "Build", .play = Build, .zoom = 1.5f},
        {.name = "Turn", .play = Turn},
        {.name = "Couple", .play = Couple, .zoom = 1.5f},
        {.name = "Evening", .play = Evening, .zoom = 1.3f, .turn = 180},
        {.name = "PuzzleCarry", .play = Carry},
        {.name = "PuzzleTurn", .play = TurnKit, .turn = -40},
        {.name = "PuzzleHint", .play = Hint, .turn = -100},
        {.name = "ChooseTrain", .play = ChooseTrain},
        {.name = "TurnTrain", .play = TurnTrain, .isSwipe = true},
        {.name = "NextCar", .play = NextCar, .turn = -40},

        {.name = "CamerasGamepad",
         .play = Select(OpenLayout, "TrainCameraButton"),
         .zoom = 1.6f,
         .isForGamepad = true},
        {.name = "WalkGamepad", .play = Select(Walk, "CameramanCameraButton"), .isForGamepad = true},
        {.name = "EditGamepad", .play = Select(OpenLayout, "EditButton"), .zoom = 1.6f, .isForGamepad = true},
        {.name = "TurnGamepad", .play = TurnWithGamepad, .isForGamepad = true},
        {.name = "CoupleGamepad", .play = CoupleWithGamepad, .zoom = 1.5f, .isForGamepad = true},
        {.name = "EveningGamepad",
         .play = Select(Evening, "EveningToggle"),
         .zoom = 1.3f,
         .isForGamepad = true},
        {.name = "PuzzleTurnGamepad", .play = Select(OpenKit, "RotateRightButton"), .isForGamepad = true},
        {.name = "PuzzleHintGamepad", .play = Select(OpenKit, "HintButton"), .isForGamepad = true},
        {.name = "ChooseTrainGamepad", .play = Select(OpenGallery, "Item0"), .isForGamepad = true},
        {.name = "NextCarGamepad", .play = Select(LookAtCar, "ArrowR"), .isForGamepad = true},
    };
    return pages;
}
