#pragma once

#include "engine/math/Color.h"
#include "engine/math/Matrix.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Something to draw lines with that show where things are. Lines belong between a Begin and the next End.
class IDebugDrawable {
public:
    virtual ~IDebugDrawable() = default;

    // Without a colour, the drawer's own; without a matrix, in the world.
    virtual void Begin() = 0;
    virtual void Begin(Color color) = 0;
    virtual void Begin(Color color, const Matrix4x4& matrix) = 0;
    virtual void Begin(const Matrix4x4& matrix) = 0;
    virtual void End() = 0;

    virtual void DrawLine(Vector3 start, Vector3 end) = 0;
    virtual void DrawRay(Vector3 start, Vector3 dir) = 0;
};

}  // namespace Zelk
