#pragma once

#include <algorithm>
#include <span>
#include <string>

#include "engine/base/Errors.h"
#include "engine/math/Vector.h"

// How outlines become triangles. `pointAt` gives the corners of a ring. Everything is worked out
// in double precision, so that small outlines far from the origin are cut like others.

namespace Engine {

/// More than 0 when the turn from a over b to c is to the left.
inline double Turn(Vector2 a, Vector2 b, Vector2 c) {
    return (double(b.x) - a.x) * (double(c.y) - a.y) - (double(b.y) - a.y) * (double(c.x) - a.x);
}

template <class PointAt>
float AreaOfRing(int count, PointAt pointAt) {
    double sum = 0;
    for (int i = 0; i < count; i++) {
        Vector2 previous = pointAt(i == 0 ? count - 1 : i - 1), point = pointAt(i);
        sum += double(previous.x) * point.y - double(previous.y) * point.x;
    }
    return float(sum / 2);
}

/// A corner that bends to the left and has none of the other points in its triangle, nor on its edges.
template <class PointAt>
bool IsEar(std::span<const int> ring, int u, int v, int w, PointAt pointAt) {
    Vector2 a = pointAt(ring[std::size_t(u)]), b = pointAt(ring[std::size_t(v)]),
            c = pointAt(ring[std::size_t(w)]);
    if (!(Turn(a, b, c) > 0)) return false;
    Vector2 min{std::min({a.x, b.x, c.x}), std::min({a.y, b.y, c.y})};
    Vector2 max{std::max({a.x, b.x, c.x}), std::max({a.y, b.y, c.y})};
    for (int i = 0; i < int(ring.size()); i++) {
        Vector2 p = pointAt(ring[std::size_t(i)]);
        if (p.x < min.x || p.x > max.x || p.y < min.y || p.y > max.y || i == u || i == v || i == w) continue;
        if (Turn(b, c, p) >= 0 && Turn(a, b, p) >= 0 && Turn(c, a, p) >= 0) return false;
    }
    return true;
}

/// Cuts off one ear after the other. Their corners, counted from `first`, go into `indices` from `start` on;
/// answers where they end. `ring` is only room to work in, one number for each corner.
///
/// An outline that crosses itself may run out of ears before it is used up. Its triangles then run the other
/// way round: to the left.
template <class PointAt>
int CutEars(std::span<int> ring, float area, PointAt pointAt, int first, std::span<int> indices, int start) {
    int left = int(ring.size());
    if (left < 3) return start;
    if (start < 0) throw IndexOutOfRangeError("Triangulate: place " + std::to_string(start));
    if (area == 0) area = AreaOfRing(left, pointAt);
    for (int i = 0; i < left; i++) ring[std::size_t(i)] = area > 0 ? i : left - 1 - i;
    int end = start;
    int v = left - 1;
    for (int attempts = 2 * left; left > 2;) {
        if (attempts-- == 0) return end;
        int u = v < left ? v : 0;
        v = u + 1 < left ? u + 1 : 0;
        int w = v + 1 < left ? v + 1 : 0;
        if (!IsEar(ring.first(std::size_t(left)), u, v, w, pointAt)) continue;
        if (int(indices.size()) - end < 3)
            throw IndexOutOfRangeError("Triangulate: no room for so many triangles");
        for (int corner : {u, v, w}) indices[std::size_t(end++)] = first + ring[std::size_t(corner)];
        std::copy(ring.begin() + v + 1, ring.begin() + left, ring.begin() + v);
        left--;
        attempts = 2 * left;
    }
    std::reverse(indices.begin() + start, indices.begin() + end);
    return end;
}

}  // namespace Engine
