#pragma once

#include "engine/math/Vector.h"

namespace Engine {

/// The world of flat things: whatever has a Collider2D lives in the plane of x and y, wherever it stands
/// along z. What also has a Rigidbody2D falls, rolls and is pushed about; everything else stands still and
/// carries it. The flat world and that of the other colliders know nothing of each other.
///
/// It goes on with each fixed step, after the components' fixed updates. Main thread only.
class Physics2D {
public:
    /// Metres per second, each second. Downward at first.
    static Vector2 Gravity();
    /// Wakes everything that lies still.
    static void SetGravity(Vector2 gravity);
};

}  // namespace Engine
