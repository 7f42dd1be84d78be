#pragma once

#include <optional>
#include <vector>

#include "engine/base/Function.h"
#include "engine/math/Quaternion.h"
#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// An eye that is never in a house, a tree or a hill, wherever the player puts it. Instead it is shown from
/// outside: on the line from the chosen place to what he holds, which so stays where it is in the picture. It
/// is back as soon as there is room. Main thread only. Distances in metres.
class OutsideEye {
public:
    /// Below a finger stays what it holds, so the eye is quick. A stick holds nothing, and goes calmly.
    enum class Hand { Finger, Stick };

    /// Where it is shown.
    Vector3 Place() const { return place; }
    /// Where the player has put it.
    Vector3 Chosen() const { return chosen; }
    /// Toward what he holds, but always down.
    Vector3 Toward() const;
    /// What he has held last.
    Vector3 HeldPoint() const { return heldPoint; }

    /// Something else has put it there. The player looks at what is that far away.
    void Put(Vector3 newPlace, float newDistance);
    /// It is turned like that, and what the player holds with it.
    void Look(Quaternion newRotation) { rotation = newRotation; }
    /// Answers what he holds in that direction: what he has held before, or what is found now.
    Vector3 TakeHold(Vector3 direction, const Function<Vector3(Ray)>& find);
    /// That he sees in that direction as soon as the eye has come.
    void Hold(Vector3 point, Vector3 direction);
    /// The player moves it, both where it is shown and where he has put it. When something is in the way, it
    /// is shown there later.
    void Go(Vector3 newPlace, Vector3 newChosen, Hand hand);
    /// By so much the player has changed how far away he is from what he looks at.
    void ScaleDistance(float factor) { distance *= factor; }
    /// In each frame: goes on to where it shall be shown. With `keepsMiddle`, the middle of the picture stays
    /// where it is as soon as the player rests.
    void Update(float seconds, Hand hand, bool keepsMiddle);
    /// Things may have come or gone.
    void LookAgain() { way.clear(); }

private:
    /// One can look around there.
    bool IsOpen(Vector3 there) const;
    /// How far behind a place there is room; below 0 that is before it. Empty when there is none. For places
    /// ahead nobody asks yet whether the eye comes there: that search takes long.
    std::optional<float> FindWayOut(Vector3 from, bool isAhead) const;
    /// Where it shall be shown, while the player goes on like that.
    Vector3 FindRoom(Vector3 velocity, Hand hand) const;
    /// Its next place on the way.
    Vector3 Approach(float seconds, Hand hand);

    Vector3 place;
    Vector3 chosen;
    Vector3 lastChosen;  // In the last update.
    Quaternion rotation;
    float distance = 0;     // To what the player looks at, from where he has put it.
    Vector3 held{0, 0, 1};  // Toward what he holds, seen from the eye.
    Vector3 heldPoint;
    std::vector<Vector3> way;  // With its corners. Empty when it is to be found.
    float speed = 0;           // On that way, in metres a second.
};

}  // namespace Zelk
