/*
 * Drops z and leaves the cutting to CutEars and the rim to AddBand. The allocating functions make
 * their own working ring and trim the result; the others cut the caller's lists down with PartOf,
 * which throws when a range does not fit.
 */
#include "zelk/geometry/TriangulatorXY.h"

#include "engine/math/EarClipping.h"
#include "zelk/geometry/detail/OutlineRim.h"

namespace Zelk {
namespace {

Vector2 ToPlane(Vector3 point) { return point.Xy(); }
Vector2 ToPlane(Vector2 point) { return point; }

template <class V>
auto PointsOf(std::span<const V> points) {
    return [points](int i) { return ToPlane(points[std::size_t(i)]); };
}

template <class V>
std::vector<int> TriangulateAll(std::span<const V> points, float area) {
    // Three indices for each point are more than enough, as n points give at most n - 2 triangles.
    // CutEars returns the end of what it wrote, and the rest is cut off.
    std::vector<int> ring(points.size()), indices(points.size() * 3);
    indices.resize(std::size_t(CutEars(ring, area, PointsOf(points), 0, indices, 0)));
    return indices;
}

}  // namespace

std::vector<int> TriangulatorXY::Triangulate(std::span<const Vector3> points) {
    return TriangulateAll(points, 0);
}

std::vector<int> TriangulatorXY::Triangulate(std::span<const Vector2> points, bool& counterClockwise) {
    float area = Area(points);
    // An area of 0 counts as clockwise.
    counterClockwise = area > 0;
    return TriangulateAll(points, area);
}

float TriangulatorXY::Area(std::span<const Vector3> points) {
    return AreaOfRing(int(points.size()), PointsOf(points));
}

float TriangulatorXY::Area(std::span<const Vector2> points) {
    return AreaOfRing(int(points.size()), PointsOf(points));
}

float TriangulatorXY::Area(std::span<const Vector3> lpoints, int start, int vcount) {
    return Area(Detail::PartOf(lpoints, start, vcount));
}

int TriangulatorXY::TriangulateNoAlloc(std::span<int> tempary, std::span<const Vector3> lpoints, int start,
                                       int vcount, std::span<int> lindices, int istart, float area) {
    // The spans begin at the outline, so start goes along to make the indices count from the
    // beginning of the whole list.
    return CutEars(Detail::PartOf(tempary, start, vcount), area,
                   PointsOf(Detail::PartOf(lpoints, start, vcount)), start, lindices, istart);
}

int TriangulatorXY::TriangulateWithOutlineNoAlloc(std::span<int> temp, std::span<Vector3> lpoints, int start,
                                                  int vcount, std::span<int> lindices, int istart, float area,
                                                  float z) {
    // The rim needs room for 2 * vcount points from start on and 6 * vcount indices behind the
    // triangles.
    int end = TriangulateNoAlloc(temp, lpoints, start, vcount, lindices, istart, area);
    auto place = [z](Vector3, Vector2 point) { return Vector3{point.x, point.y, z}; };
    return Detail::AddBand(
        lpoints, start, vcount, 0.1f, [](Vector3 point) { return ToPlane(point); }, place, lindices, end);
}

}  // namespace Zelk
