#pragma once

#include "engine/math/Shapes.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// A rectangle that gives strips of itself away, to lay out what is drawn anew in each frame, as with
/// GizmosUtil:
///
///     GUIRect card = Rect{-2, 0, 4, 3};
///     Rect name = card.NextV(0.5f);
///     Rect picture = card.Rest();
///
/// Rows come from the top and are as wide as the whole, columns come from the left and are as high. Any unit
/// will do; those of a screen are the default.
class GUIRect {
public:
    GUIRect(const Rect& rect) : rectAll(rect) {}
    operator Rect() const { return Rest().rectAll; }

    GUIRect NextV(float pixel = 18) {
        position.y += pixel;
        return Rect{rectAll.x, rectAll.y + rectAll.height - position.y, rectAll.width, pixel};
    }
    /// A share of the whole height.
    GUIRect NextRateV(float rate) { return NextV(rectAll.height * rate); }
    /// A negative width leaves so much.
    GUIRect NextH(float pixel = 18) {
        if (pixel < 0) pixel = RestH() + pixel < 0 ? 1 : RestH() + pixel;
        position.x += pixel;
        return Rect{rectAll.x + position.x - pixel, rectAll.y, pixel, rectAll.height};
    }
    GUIRect NextRateH(float rate) { return NextH(rectAll.width * rate); }

    /// What nobody has taken yet.
    GUIRect Rest() const { return Rect{rectAll.x + position.x, rectAll.y, RestH(), RestV()}; }
    float RestH() const { return rectAll.width - position.x; }
    float RestV() const { return rectAll.height - position.y; }

private:
    Rect rectAll;
    Vector2 position;  // How much was taken from the left and from the top.
};

}  // namespace Zelk
