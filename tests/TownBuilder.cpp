#include "TownBuilder.h"

#include <algorithm>

#include "engine/rendering/Camera.h"
#include "engine/scene/Scene.h"
#include "game/layout/LayoutMode.h"
#include "zelk/input/touch/ScreenUnit.h"

using namespace Engine;

void TownBuilder::WaitForPalette() {
    player.WaitUntil("the palette", [] { return !Cards().empty(); });
    player.WaitSeconds(0.7);
}

std::vector<TownBuilder::Card> TownBuilder::Cards() {
    std::vector<Card> cards = Scenes::FindAll<PartsUI>();
    std::ranges::sort(cards, {}, [](const Card& card) { return card->GetTransform()->Position().x; });
    return cards;
}

Vector2 TownBuilder::PlaceOf(const Card& card) {
    return Scenes::TryFindFirst<LayoutMode>()->uicam->WorldToScreen(card->GetTransform()->Position()).Xy();
}

void TownBuilder::Take(const Card& card) {
    player.PutFinger(PlaceOf(card));
    player.MoveFinger({player.Finger().x, 0.55f * float(Device::Current().ScreenSize().height)});
}

void TownBuilder::CarryTo(Vector2 point) {
    // It is held a little above the finger.
    float above = Zelk::ScreenUnitExt::Convert(1.2f, Zelk::ScreenUnit::CM, Zelk::ScreenUnit::Pixel);
    player.MoveFinger(point - Vector2{0, above});
    player.WaitSeconds(0.2);
}

void TownBuilder::LetGo() {
    player.LiftFinger();
    player.WaitSeconds(0.5);
}

void TownBuilder::Bring(std::size_t card, Vector3 place) {
    WaitForPalette();
    Take(Cards().at(card));
    CarryTo(Camera::Main()->WorldToScreen(place).Xy());
    LetGo();
}
