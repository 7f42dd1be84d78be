#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// Cuts outlines in the plane of x and y into triangles. An outline is a ring of points in either direction;
/// the last one is joined to the first. It may be as hollow as it likes but must not cross itself: of one
/// that does, there are as many triangles as were found, and those run the other way round.
///
/// A triangle is three places in the list of points, clockwise.
///
/// The functions that end in NoAlloc take their outline from a longer list, `vcount` points from `start` on,
/// and write into `lindices` from `istart` on; they answer where what they wrote ends. `tempary` is room to
/// work in, as long as the list of points. Whoever knows the outline's area gives it, and its sign says which
/// way it runs.
class TriangulatorXY {
public:
    static std::vector<int> Triangulate(std::span<const Vector3> points);
    static std::vector<int> Triangulate(std::span<const Vector2> points, bool& counterClockwise);

    /// More than 0 when the outline runs counter-clockwise.
    static float Area(std::span<const Vector3> points);
    static float Area(std::span<const Vector2> points);
    static float Area(std::span<const Vector3> lpoints, int start, int vcount);

    static int TriangulateNoAlloc(std::span<int> tempary, std::span<const Vector3> lpoints, int start,
                                  int vcount, std::span<int> lindices, int istart, float area = 0);
    /// Adds a rim: the outline's points once more, 0.1 outside (inside for a clockwise outline) and at the
    /// height `z`, stored right after the others, and two triangles for each edge.
    static int TriangulateWithOutlineNoAlloc(std::span<int> temp, std::span<Vector3> lpoints, int start,
                                             int vcount, std::span<int> lindices, int istart, float area,
                                             float z);
};

}  // namespace Zelk
