#include "KitBuilder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "engine/device/Device.h"
#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "game/puzzle/ModelParts.h"
#include "game/puzzle/PuzzleModeModelPlacedManager.h"
#include "zelk/input/touch/ScreenUnit.h"

using namespace Engine;
using testing::Test;

namespace {

/// The model stands as the part lies.
bool IsTurnedRight(const KitBuilder::Card& card) {
    ModelParts& part = *card->Parts();
    if (!part.GetSceneObject()->IsActiveInHierarchy()) return true;  // A picture.
    float turn =
        (part.Dummy()->GetTransform()->Rotation() * part.GetTransform()->Rotation().Inverse()).ToEuler().y;
    int quarters = int(std::lround(turn / 90) + 8) % 4;
    return quarters == 0 || int(part.GetAcceptRot()) & (1 << (quarters - 1));
}

}  // namespace

void KitBuilder::OpenTab(const std::string& base) {
    player.Tap("Tab-" + base);
    player.Wait(2);
    player.WaitForTransition();
}

std::vector<KitBuilder::Card> KitBuilder::Cards() {
    std::vector<Card> cards = Scenes::FindAll<PuzzleModePartsUI::PartsUI>();
    std::ranges::sort(cards, {}, [](const Card& card) { return card->GetTransform()->Position().x; });
    return cards;
}

bool KitBuilder::CanBeTaken(const Card& card) {
    return !card->IsSilhouette() && PuzzleModeModelPlacedManager::Instance()->IsPlacable(card->Parts());
}

KitBuilder::Card KitBuilder::Choose(bool isTurnedRight) {
    for (const Card& card : Cards())
        if (CanBeTaken(card) && (!isTurnedRight || IsTurnedRight(card))) return card;
    return nullptr;
}

Vector2 KitBuilder::PlaceOf(const Card& card) const {
    return player.Get<Camera>("UICamera").WorldToScreen(card->GetTransform()->Position()).Xy();
}

void KitBuilder::Reach(const Card& card) {
    auto width = float(Device::Current().ScreenSize().width);
    for (int i = 0; i < 20; i++) {
        float x = PlaceOf(card).x;
        constexpr float edge = 30;  // A finger that comes from there leads back.
        if (x > edge && x < width - edge) return;
        player.PutFinger({width / 2, 5});
        player.MoveFinger({x < width / 2 ? width - 20 : 20, 5}, 6);
        player.Wait(20);  // Or the tray would run on.
        LetGo();
    }
    FAIL() << card->GetSceneObject()->Name() << " cannot be reached";
}

void KitBuilder::Carry(const Card& card, Vector2 beside) {
    Reach(card);
    player.PutFinger(PlaceOf(card));
    float centimetre = Zelk::ScreenUnitExt::Convert(1, Zelk::ScreenUnit::CM, Zelk::ScreenUnit::Pixel);
    player.MoveFinger(player.Finger() + Vector2{0, centimetre}, 2);
    player.Wait(7);
    player.MoveFinger(player.Finger() + card->BelongsAt() + beside - card->SeenAt(), 2);
}

void KitBuilder::LetGo(int frames) {
    player.LiftFinger();
    player.Wait(frames);
}

void KitBuilder::PlaceNext() {
    for (int turns = 0; turns < 4 && !Choose(true); turns++) {
        player.Tap("RotateLeftButton");
        player.Wait(18);
    }
    Card card = Choose(true);
    ASSERT_TRUE(card);
    SCOPED_TRACE(card->Parts()->GetSceneObject()->Name());
    Carry(card);
    LetGo();
    EXPECT_FALSE(Choose(false) == card);
    player.WaitForTransition();
}

void KitBuilder::Solve(int number) {
    for (int i = 0; i < number && !Cards().empty() && !Test::HasFailure(); i++) PlaceNext();
}
