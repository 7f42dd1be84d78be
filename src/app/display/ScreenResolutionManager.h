#pragma once

#include "core/numbers/Size2D.h"
#include "engine/math/Shapes.h"

namespace Zelk {

/// The sizes of the pictures that the game draws and shows. Main thread only.
class ScreenResolutionManager {
public:
    /// What the device shows, in pixels.
    static Size2D RawSize();
    /// What cameras draw: less than RawSize where the game draws less finely.
    static Size2D GameSize();
    /// Free of notches and round corners, in pixels of RawSize from the bottom left.
    static Rect GetSafeArea();
};

}  // namespace Zelk
