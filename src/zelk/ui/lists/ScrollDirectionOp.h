#pragma once

#include "engine/math/Vector.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Sides.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// What runs along the axis in which a list scrolls (Dir) and what runs across it (Crs), so that each layout
/// is written once for both directions.
struct ScrollDirectionOp {
    Axis axis = Axis::Vertical;

    bool IsVertical() const { return axis == Axis::Vertical; }
    Axis CrossAxis() const { return IsVertical() ? Axis::Horizontal : Axis::Vertical; }
    float GetDir(Vector2 vector) const { return IsVertical() ? vector.y : vector.x; }
    float GetCrs(Vector2 vector) const { return IsVertical() ? vector.x : vector.y; }
    Vector2 NewVec(float along, float across) const {
        return IsVertical() ? Vector2{across, along} : Vector2{along, across};
    }
    float GetDir0(const Sides& padding) const { return IsVertical() ? padding.top : padding.left; }
    float GetDir1(const Sides& padding) const { return IsVertical() ? padding.bottom : padding.right; }
    float GetCrs0(const Sides& padding) const { return IsVertical() ? padding.left : padding.top; }
    float GetCrs1(const Sides& padding) const { return IsVertical() ? padding.right : padding.bottom; }
    /// From the anchored position of a content to the distance scrolled: content goes up, or to the left.
    float GetSign() const { return IsVertical() ? 1 : -1; }
    /// How long something is that has that width for its height, and is one unit across.
    float GetAspect(float aspect) const { return IsVertical() ? 1 / aspect : aspect; }
};

}  // namespace Zelk
