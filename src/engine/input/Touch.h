#pragma once

#include "engine/math/Shapes.h"

namespace Engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Cancelled };

/// A finger on the screen, from the frame in which it comes down to the one in which it has left.
struct Touch {
    /// Ids of pointers that are not fingers; those of fingers begin at 0.
    static constexpr int mouse = -1;
    static constexpr int virtualMouse = -2;

    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vector2 position;
    /// Since the frame before.
    Vector2 delta;
    /// In seconds of unscaled time.
    double beginTime = 0;

    bool IsFinger() const { return finger >= 0; }
    bool IsOver() const { return phase == TouchPhase::Ended || phase == TouchPhase::Cancelled; }
};

}  // namespace Engine
