#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "zelk/geometry/Fwd.h"

namespace Zelk {

/// Points on the object's own plane, for components that need a line or an outline.
class PointsBuilder final : public Component {
public:
    static const Type<PointsBuilder> type;

    std::vector<Vector3> GetWorldPoints() const;

    // Saved.
    std::vector<Vector2> points;
    /// What the points are meant to be, for tools that show them.
    bool line = false;
    bool loop = false;
};

}  // namespace Zelk
