#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

/// One of the points that a rail runs through: stands on each child of a Rail, in running order. The object's
/// own first two children, if there are any, bend the stretch from here to the next point, like the controls
/// of a Bezier curve.
class RailPoint final : public Engine::Component {
public:
    static const Engine::Type<RailPoint> type;

    /// Null when the stretch has fewer controls.
    Engine::Ref<Engine::Transform> GetControl(int index) const;

    // For code that lays rails. The rail closes into a loop, so the last point's next is the first.
    Engine::Ref<RailPoint> Next() const { return Neighbour(1); }
    Engine::Ref<RailPoint> Prev() const { return Neighbour(-1); }
    /// From the previous point to this one; zero when both are at the same place.
    Engine::Vector3 GetDir() const;
    /// Puts another point behind this one, 10 metres on.
    void Add();
    /// Adds the first or second control, when there is none yet: 10 metres straight on from here, or as far
    /// before the next point.
    void Control0();
    void Control1();

    // Saved.
    /// Trains never show on the stretch that starts here: they jump to its end. It must be bent, and longer
    /// than a car. A straight stretch that ends here is left out, too.
    bool IsWarp = false;
    /// How far beside the rail nothing else may stand, in metres. 0 or less takes the rail's own width.
    float widthLeftSide = -1;
    float widthRightSide = -1;

private:
    void DrawGizmos();
    Engine::Ref<RailPoint> Neighbour(int step) const;
};

/// Marks the controls of a RailPoint.
class RailControlPoint final : public Engine::Component {
public:
    static const Engine::Type<RailControlPoint> type;

private:
    void DrawGizmos();
};
