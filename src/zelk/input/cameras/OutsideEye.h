#pragma once

#include <vector>

#include "engine/base/Function.h"
#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// An eye that is never in or below anything, wherever the player puts it. Where a house, a tree or a hill
/// has no room for it, it is shown farther away, at the first open place on the line from what he holds,
/// which so stays where it is in the picture. It goes there calmly: straight, or up, over what stands
/// between, and down. Main thread only. Distances in metres.
class OutsideEye {
public:
    /// Where it is shown.
    Vector3 Place() const { return place; }
    /// Where the player has put it.
    Vector3 Chosen() const { return chosen; }
    /// The direction to what he holds.
    Vector3 Toward() const { return toward; }

    /// Something else has put it there. There it stays until the player moves it.
    void Put(Vector3 newPlace, Vector3 newToward);
    /// What the player sees in that direction he holds from now on. Directions have a length of one, and lead
    /// down.
    void Hold(Vector3 direction);
    /// The player moves it. The function says where that brings an eye from a place.
    void Go(const Function<Vector3(Vector3)>& moved, Vector3 newToward);
    /// In each frame.
    void Update(float seconds);
    /// Things may have come or gone.
    void LookAgain() { way.clear(); }

private:
    /// Nothing is above that place, nor right before it.
    bool IsOpen(Vector3 there) const;
    /// Where it shall be shown.
    Vector3 FindRoom() const;
    /// To the table, from that place.
    float Far(Vector3 from) const;

    Vector3 place;
    Vector3 chosen;
    Vector3 toward{0, -1, 0};
    float speed = 0;
    std::vector<Vector3> way;  // To where it is to be shown, with its corners. Empty when it is to be found.
};

}  // namespace Zelk
