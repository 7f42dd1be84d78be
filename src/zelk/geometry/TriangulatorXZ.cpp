/*
 * Projects points to x and z and then works as for the other plane, through CutEars and AddBand.
 * The functions that take a vector go through Append, which makes room for the largest possible
 * result, lets the span version write there and trims what is left over. Triangulate is the same
 * path with an empty vector.
 */
#include "zelk/geometry/TriangulatorXZ.h"

#include "engine/math/EarClipping.h"
#include "zelk/geometry/detail/OutlineRim.h"

namespace Zelk {
namespace {

Vector2 ToPlane(Vector3 point) { return {point.x, point.z}; }

auto PointsOf(std::span<const Vector3> points) {
    return [points](int i) { return ToPlane(points[std::size_t(i)]); };
}

/// Lets `write` put indices behind those that are there, and keeps what it has written: nothing when it
/// throws.
template <class Write>
void Append(std::vector<int>& indices, int room, Write write) {
    std::size_t end = indices.size();
    // A negative count adds no room here, instead of turning into a huge size; PartOf then throws
    // for it.
    indices.resize(end + std::size_t(std::max(room, 0)));
    try {
        // When write throws, end still holds the old size, so the handler drops the half-written
        // part.
        end = std::size_t(write(int(end)));
    } catch (...) {
        indices.resize(end);
        throw;
    }
    indices.resize(end);
}

}  // namespace

std::vector<int> TriangulatorXZ::Triangulate(std::span<const Vector3> points) {
    std::vector<int> ring(points.size()), indices;
    TriangulateNoAlloc2(ring, points, 0, int(points.size()), indices);
    return indices;
}

float TriangulatorXZ::Area(std::span<const Vector3> points) {
    return AreaOfRing(int(points.size()), PointsOf(points));
}

float TriangulatorXZ::Area(std::span<const Vector3> lpoints, int start, int vcount) {
    return Area(Detail::PartOf(lpoints, start, vcount));
}

int TriangulatorXZ::TriangulateNoAlloc(std::span<int> tempary, std::span<const Vector3> lpoints, int start,
                                       int vcount, std::span<int> lindices, int istart, float area) {
    return CutEars(Detail::PartOf(tempary, start, vcount), area,
                   PointsOf(Detail::PartOf(lpoints, start, vcount)), start, lindices, istart);
}

void TriangulatorXZ::TriangulateNoAlloc2(std::span<int> temp, std::span<const Vector3> lpoints, int vstart,
                                         int vcount, std::vector<int>& lindices, float area) {
    // The vector becomes a span only inside the lambda, after Append has resized it; one taken
    // earlier could point to storage that is gone.
    Append(lindices, 3 * vcount, [&](int istart) {
        return TriangulateNoAlloc(temp, lpoints, vstart, vcount, lindices, istart, area);
    });
}

int TriangulatorXZ::TriangulateWithOutlineNoAlloc(std::span<int> temp, std::span<Vector3> lpoints, int start,
                                                  int vcount, std::span<int> lindices, int istart, float area,
                                                  float crsScale) {
    int end = TriangulateNoAlloc(temp, lpoints, start, vcount, lindices, istart, area);
    // In the plane, y stands for z, so it goes back there, and the height comes from the old
    // point.
    auto place = [](Vector3 old, Vector2 point) { return Vector3{point.x, old.y, point.y}; };
    return Detail::AddBand(lpoints, start, vcount, crsScale, ToPlane, place, lindices, end);
}

void TriangulatorXZ::TriangulateWithOutlineNoAlloc2(std::span<int> temp, std::span<Vector3> lpoints,
                                                    int vstart, int vcount, std::vector<int>& lindices,
                                                    float area, float crsScale) {
    // Up to 3 indices a point for the face and 6 for the rim. A square reserves 36 and uses 6 + 24
    // = 30.
    Append(lindices, 9 * vcount, [&](int istart) {
        return TriangulateWithOutlineNoAlloc(temp, lpoints, vstart, vcount, lindices, istart, area, crsScale);
    });
}

}  // namespace Zelk
