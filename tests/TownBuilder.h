#pragma once

#include <vector>

#include "Player.h"
#include "game/layout/building/PartsUI.h"

/// Brings toys from the open palette onto the layout, for play tests, with a finger.
class TownBuilder {
public:
    /// In the palette, with a toy.
    using Card = Engine::Ref<PartsUI>;

    explicit TownBuilder(Player& player) : player(player) {}

    void WaitForPalette();
    /// From left to right.
    static std::vector<Card> Cards();
    static Engine::Vector2 PlaceOf(const Card& card);

    /// Up out of the palette first, as the view of the layout may move then.
    void Take(const Card& card);
    /// Holds the toy over that point of the screen.
    void CarryTo(Engine::Vector2 point);
    void LetGo();
    /// All of this, with the card of that number, to a place on the board.
    void Bring(std::size_t card, Engine::Vector3 place);

private:
    Player& player;
};
