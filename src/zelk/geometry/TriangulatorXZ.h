#pragma once

#include <span>
#include <vector>

#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

namespace Zelk {

/// TriangulatorXY for outlines that lie flat, in the plane of x and z. "Clockwise" is as seen with x to the
/// right and z up.
///
/// The functions that end in NoAlloc2 write behind what `lindices` holds already.
class TriangulatorXZ {
public:
    static std::vector<int> Triangulate(std::span<const Vector3> points);

    static float Area(std::span<const Vector3> points);
    static float Area(std::span<const Vector3> lpoints, int start, int vcount);

    static int TriangulateNoAlloc(std::span<int> tempary, std::span<const Vector3> lpoints, int start,
                                  int vcount, std::span<int> lindices, int istart, float area = 0);
    static void TriangulateNoAlloc2(std::span<int> temp, std::span<const Vector3> lpoints, int vstart,
                                    int vcount, std::vector<int>& lindices, float area = 0);

    /// The rim lies `crsScale` outside, each of its points as high as the one that it belongs to.
    static int TriangulateWithOutlineNoAlloc(std::span<int> temp, std::span<Vector3> lpoints, int start,
                                             int vcount, std::span<int> lindices, int istart, float area,
                                             float crsScale);
    static void TriangulateWithOutlineNoAlloc2(std::span<int> temp, std::span<Vector3> lpoints, int vstart,
                                               int vcount, std::vector<int>& lindices, float area,
                                               float crsScale);
};

}  // namespace Zelk
