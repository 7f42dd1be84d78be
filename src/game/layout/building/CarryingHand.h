#pragma once

#include "engine/base/Object.h"
#include "engine/base/Subscription.h"
#include "engine/math/Shapes.h"
#include "game/layout/Fwd.h"

/// Moves the toy in the player's hand over the layout: to where his finger leads it, or with a gamepad to the
/// middle of the view, while he slides that. When the view turns, tilts or comes nearer, it does so about the
/// toy.
///
/// It never jumps onto what merely hides it: it goes on behind that, until it has come out. So it does where
/// the sliding view brings something before it. But when the player slides it on into a house, or below a
/// roof, he means to bring it up there, and soon it comes. Rays begin at the eye.
class CarryingHand {
public:
    void Take(const Engine::Ref<PlacedModel>& newToy);
    /// Where it touches the ground.
    Engine::Vector3 Stand() const;

    /// A finger takes hold of it. What hides it now does not carry it.
    void Hold() { isHidden = true; }
    /// False when there is no place for it. Then it stays where it was.
    bool MoveTo(Engine::Ray ray);
    /// In each frame, with a gamepad. False as long as the view shows no place for it.
    bool MoveWithView();

private:
    bool IsBelowSomething() const;

    Engine::Ref<PlacedModel> toy;
    float foot = 0;         // From its origin to the ground below it.
    bool isHidden = false;  // Perhaps.
    bool hasPlace = false;
    bool isSliding = false;  // The view, since the last frame.
    Engine::Subscription slides;
    float wayBelow = 0;  // So many metres the view has slid it below things, since it was last seen.
};
