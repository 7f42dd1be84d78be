#pragma once

#include <vector>

#include "Player.h"
#include "game/puzzle/PuzzlePartsUI.h"

/// Puts the model kit that is open together, for play tests, like somebody who knows where each part belongs.
/// Tells the test what does not go as it should.
class KitBuilder {
public:
    /// In the tray, with a part.
    using Card = Engine::Ref<PuzzleModePartsUI::PartsUI>;

    explicit KitBuilder(Player& player) : player(player) {}

    /// That of a sub-assembly, by the name of its object in the kit.
    void OpenTab(const std::string& base);
    /// From left to right.
    static std::vector<Card> Cards();
    static bool CanBeTaken(const Card& card);
    /// One whose part can be placed now; with `isTurnedRight`, without turning the model. May be null.
    static Card Choose(bool isTurnedRight);

    /// Lifts the part out of the tray and holds it at that distance from where it belongs.
    void Carry(const Card& card, Engine::Vector2 beside = {});
    void LetGo(int frames = 2);
    /// Turns the model until a part can be placed, and places that.
    void PlaceNext();
    /// All of them, or so many.
    void Solve(int number = 1000);

private:
    Engine::Vector2 PlaceOf(const Card& card) const;
    /// Scrolls the tray until the card is there.
    void Reach(const Card& card);

    Player& player;
};
