#pragma once

#include "core/numbers/Size2D.h"
#include "engine/math/Shapes.h"

namespace Zelk {

/// How large the pictures are that the game is made of. Main thread only.
class ScreenResolutionManager {
public:
    /// What the device shows, in pixels.
    static Size2D RawSize();
    /// What cameras draw, which may be less fine.
    static Size2D GameSize();
    /// Free of notches and round corners, in pixels of RawSize from the bottom left.
    static Rect GetSafeArea();
};

}  // namespace Zelk
