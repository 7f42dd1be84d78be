/*
 * Evaluates cubic curves: CatmullRomSplineInterp picks the segment for t, derives the velocities
 * at its ends from the neighbouring points, and leaves the cubic itself to Hermite.
 */
#include "zelk/core/numbers/CatmullRomSpline.h"

#include <algorithm>

#include "engine/base/Errors.h"

namespace Zelk {

Vector3 Hermite::GetPoint(Vector3 p0, Vector3 p1, Vector3 v0, Vector3 v1, float t) {
    Vector3 way = p1 - p0;
    // At t = 0 only p0 is left; at t = 1 the velocities cancel out and p0 + way gives p1.
    return p0 + v0 * t + (3 * way - 2 * v0 - v1) * (t * t) + (v0 + v1 - 2 * way) * (t * t * t);
}

Vector3 Hermite::GetTangent(Vector3 p0, Vector3 p1, Vector3 v0, Vector3 v1, float t) {
    Vector3 way = p1 - p0;
    return v0 + (6 * way - 4 * v0 - 2 * v1) * t + (3 * (v0 + v1) - 6 * way) * (t * t);
}

Vector3 CatmullRomSplineInterp::GetPoint(float t) const {
    int last = int(controlPoints.size()) - 1;
    // The range test is negated so that NaN throws, too.
    if (last < 1 || !(t >= 0 && t <= 1))
        throw IndexOutOfRangeError("CatmullRomSplineInterp::GetPoint: t is beyond the ends");
    float place = float(last) * t;
    // At t = 1 place equals last, where no segment starts. With 4 points, place 3 becomes segment
    // 2, and Hermite gets 1 as the rest.
    int i = std::min(int(place), last - 1);
    const Vector3* p = &controlPoints[std::size_t(i)];
    Vector3 way = p[1] - p[0];
    // The ends have a neighbour on one side only.
    Vector3 start = i > 0 ? (p[1] - p[-1]) * 0.5f : way;
    Vector3 end = i < last - 1 ? (p[2] - p[0]) * 0.5f : way;
    return Hermite::GetPoint(p[0], p[1], start, end, place - float(i));
}

}  // namespace Zelk
