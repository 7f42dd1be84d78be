#pragma once

#include <optional>

#include "engine/base/Object.h"
#include "engine/base/Subscription.h"
#include "engine/math/Shapes.h"
#include "engine/physics/Physics.h"
#include "game/layout/Fwd.h"

/// Moves the toy in the player's hand over the layout: to where his finger leads it, or with a gamepad to the
/// middle of the view, while he slides that. When the view turns, tilts or comes nearer, the toy stays, also
/// where it is in the picture.
///
/// It never jumps onto what merely hides it: it goes on behind that, until it has come out. So it does where
/// the sliding view brings something before it. But when the player slides it on into a house, or below a
/// roof, he means to bring it up there, and soon it comes. Rays begin at the eye.
class CarryingHand {
public:
    void Take(const Engine::Ref<PlacedModel>& newToy);
    /// Where it touches the ground.
    Engine::Vector3 Stand() const;

    /// The ray leads to where it stands now.
    void Hold(Engine::Ray ray);
    /// False when there is no place for it. Then it stays where it was.
    bool MoveTo(Engine::Ray ray);
    /// In each frame, with a gamepad. False as long as the view shows no place for it.
    bool MoveWithView();

private:
    /// The ray leads to where it stands.
    bool IsHidden(Engine::Ray ray) const;
    /// The middle of the view has gone on a little, and meets that place first.
    void SlideTo(Engine::Ray middle, const std::optional<Engine::CastHit>& next);
    bool IsBelowSomething() const;

    Engine::Ref<PlacedModel> toy;
    float foot = 0;  // From its origin to the ground below it.
    bool isHidden = false;
    bool hasPlace = false;
    /// From the eye to where it stands, as the camera sees it. Zero before the view has carried it.
    Engine::Vector3 toward;
    bool isSliding = false;  // The view, since the last frame.
    Engine::Subscription slides;
    std::optional<Engine::Vector3> seen;  // In the middle of the view, in the last frame.
    /// So many metres it still goes below things before it comes onto what hides it.
    float patience = 0;
};
