#pragma once

#include "engine/base/Object.h"
#include "engine/base/Subscription.h"
#include "engine/math/Shapes.h"
#include "game/layout/Fwd.h"

/// Moves the toy in the player's hand over the layout: to where his finger leads it, or with a gamepad to the
/// middle of the view, while he slides that. When the view turns, tilts or comes nearer, it does so about the
/// toy.
///
/// It stands on the first thing that is met there, and a wall leaves it where it is. Only what hides it when
/// the hand takes hold of it, or stands at the rim of the board, does not carry it: it goes on behind that,
/// until it has come out or runs into something. Rays begin at the eye.
class CarryingHand {
public:
    /// It has no place yet: the middle of the view is its first one.
    void Take(const Engine::Ref<PlacedModel>& newToy);
    /// It stands where it shall be, perhaps behind something.
    void Hold();
    /// Where it touches the ground.
    Engine::Vector3 Stand() const;

    /// False when there is no place for it. Then it stays where it was.
    bool MoveTo(Engine::Ray ray);
    /// In each frame, with a gamepad. False as long as the view shows no place for it.
    bool MoveWithView();

private:
    /// Where the view comes too near to the rim of the board for it, or to a hill that ends there, this is a
    /// look from above at the next place toward the middle of the board.
    Engine::Ray KeepFromRim(Engine::Ray view);

    Engine::Ref<PlacedModel> toy;
    float foot = 0;          // From its origin to the ground below it.
    bool isHidden = false;   // Since the hand took hold of it, or at the rim.
    bool isSliding = false;  // The view, since the last frame.
    bool hasPlace = false;
    Engine::Subscription slides;
};
