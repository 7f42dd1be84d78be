#pragma once

#include "core/Fwd.h"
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
    /// The part of the screen that the UI uses: within the safe area, and at most 16:9. In fractions of the
    /// screen.
    static Rect CalcSafeAreaRate();
    /// Fills that part of a parent that is as large as the screen.
    static void ApplySafeArea(const Ref<RectTransform>& rect);
    /// Pixels of RawSize per inch.
    static float Dpi();
};

}  // namespace Zelk
