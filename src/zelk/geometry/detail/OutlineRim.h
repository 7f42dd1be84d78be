#pragma once

#include <span>
#include <string>

#include "engine/base/Errors.h"
#include "engine/math/Vector.h"
#include "zelk/core/Fwd.h"

// What both triangulators do beside cutting ears.

namespace Zelk::Detail {

/// The part of a list that a caller has named.
template <class T>
std::span<T> PartOf(std::span<T> list, int start, int count) {
    if (start < 0 || count < 0 || std::size_t(start) + std::size_t(count) > list.size())
        throw IndexOutOfRangeError("Triangulate: " + std::to_string(count) + " from " +
                                   std::to_string(start) + " of " + std::to_string(list.size()));
    return list.subspan(std::size_t(start), std::size_t(count));
}

/// Puts a second ring after the first one, `offset` away from it, and joins the two with triangles. `make`
/// gives a point its new place in the plane.
template <class ToPlane, class Make>
int AddBand(std::span<Vector3> points, int start, int count, float offset, ToPlane toPlane, Make make,
            std::span<int> indices, int end) {
    std::span<Vector3> both = PartOf(points, start, 2 * count);
    std::span<int> band = PartOf(indices, end, 6 * count);
    auto normalAfter = [&](int i) {
        Vector2 way = toPlane(both[std::size_t((i + 1) % count)]) - toPlane(both[std::size_t(i % count)]);
        return Normalized(Vector2{-way.y, way.x});
    };
    for (int i = 0; i < count; i++) {
        Vector2 normal = Normalized(normalAfter(i + count - 1) + normalAfter(i));
        Vector3 point = both[std::size_t(i)];
        both[std::size_t(count + i)] = make(point, toPlane(point) - offset * normal);
    }
    for (int i = 0; i < count; i++) {
        int next = (i + 1) % count;
        int corners[] = {i, next, count + i, next, count + next, count + i};
        for (int corner : corners) {
            band.front() = start + corner;
            band = band.subspan(1);
        }
    }
    return end + 6 * count;
}

}  // namespace Zelk::Detail
