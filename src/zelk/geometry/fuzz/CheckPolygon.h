#pragma once

#include <cmath>
#include <cstdint>
#include <cstring>

#include "zelk/geometry/TriangulatorXY.h"
#include "zelk/geometry/TriangulatorXZ.h"

namespace Zelk {

/// Takes any bytes as an outline. Its triangles have corners that exist, and when it is used up, they have
/// its area, however it crosses itself. Answers what is wrong, or null.
inline const char* CheckPolygon(const std::uint8_t* bytes, std::size_t size) {
    // Small whole numbers make points that meet, and lines that run straight on; bytes as they are, all the
    // rest.
    std::vector<Vector2> points;
    bool isWhole = size % 2 == 0;
    std::size_t step = isWhole ? 2 : sizeof(Vector2);
    for (; size >= step; bytes += step, size -= step) {
        Vector2 point{float(bytes[0] % 16), float(bytes[1] % 16)};
        if (!isWhole) std::memcpy(&point, bytes, sizeof point);
        points.push_back(point);
    }
    int count = int(points.size());
    bool isCounterClockwise = false;
    std::vector<int> triangles = TriangulatorXY::Triangulate(points, isCounterClockwise);
    if (triangles.size() % 3 != 0 || int(triangles.size()) > std::max(3 * (count - 2), 0))
        return "so many triangles there cannot be";
    double area = 0;
    for (std::size_t i = 0; i < triangles.size(); i += 3) {
        Vector2 corners[3];
        for (std::size_t j = 0; j < 3; j++) {
            if (triangles[i + j] < 0 || triangles[i + j] >= count) return "a corner that does not exist";
            corners[j] = points[std::size_t(triangles[i + j])];
        }
        area -= TriangulatorXY::Area(std::span<const Vector2>(corners));
    }
    if (isWhole && count > 2 && int(triangles.size()) == 3 * (count - 2) &&
        std::abs(area - std::abs(TriangulatorXY::Area(std::span<const Vector2>(points)))) > 0.01)
        return "another area";

    // The same with a rim, in the other plane and in the middle of a longer list.
    std::vector<Vector3> flat(1);
    for (Vector2 point : points) flat.push_back({point.x, 1, point.y});
    flat.resize(std::size_t(1 + 2 * count));
    std::vector<int> ring(flat.size()), all{7};
    TriangulatorXZ::TriangulateWithOutlineNoAlloc2(ring, flat, 1, count, all, 0, 0.5f);
    if (all.size() != 1 + triangles.size() + 6 * std::size_t(count)) return "the planes differ";
    for (std::size_t i = 0; i < triangles.size(); i++)
        if (all[i + 1] != triangles[i] + 1) return "the planes differ";
    for (std::size_t i = 1; i < all.size(); i++)
        if (all[i] < 1 || all[i] > 2 * count) return "a corner beyond the rim";
    return nullptr;
}

}  // namespace Zelk
