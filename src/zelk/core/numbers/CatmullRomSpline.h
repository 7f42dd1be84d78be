#pragma once

#include <vector>

#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// The smooth way from p0 to p1 that leaves with the velocity v0 and arrives with v1, for t from 0 to 1.
struct Hermite {
    static Vector3 GetPoint(Vector3 p0, Vector3 p1, Vector3 v0, Vector3 v1, float t);
    /// The velocity on the way: its direction, and how fast the point moves with t.
    static Vector3 GetTangent(Vector3 p0, Vector3 p1, Vector3 v0, Vector3 v1, float t);
};

/// A smooth way through points that come one after another. It leads from p0 to p1, and the points beside
/// them say how it bends.
struct CatmullRomSpline {
    Vector3 pm1;
    Vector3 p0;
    Vector3 p1;
    Vector3 p2;

    void SetAll(Vector3 p) { *this = {p, p, p, p}; }
    /// The next point; the oldest is forgotten.
    void Add(Vector3 pos) { *this = {p0, p1, p2, pos}; }

    Vector3 Get(float t) const { return Hermite::GetPoint(p0, p1, StartVelocity(), EndVelocity(), t); }
    Vector3 GetTangent(float t) const {
        return Hermite::GetTangent(p0, p1, StartVelocity(), EndVelocity(), t);
    }

private:
    Vector3 StartVelocity() const { return (p1 - pm1) * 0.5f; }
    Vector3 EndVelocity() const { return (p2 - p0) * 0.5f; }
};

/// A smooth way through a whole list of points, at least two.
class CatmullRomSplineInterp {
public:
    explicit CatmullRomSplineInterp(
        std::vector<Vector3> controlPoints = {{0, 0, 0}, {1, 0, 0}, {1, 0, 1}, {1, 0, 2}})
        : controlPoints(std::move(controlPoints)) {}

    const std::vector<Vector3>& ControlPoints() const { return controlPoints; }
    /// From the first point at 0 to the last at 1, taking equally long between all neighbours. Throws
    /// IndexOutOfRangeError for any other t.
    Vector3 GetPoint(float t) const;

private:
    std::vector<Vector3> controlPoints;
};

}  // namespace Zelk
