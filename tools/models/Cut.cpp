// Sawing things to pieces.
#include <algorithm>
#include <map>
#include <tuple>

#include "Shape.h"
#include "engine/math/EarClipping.h"

namespace ModelTool {
namespace {

using Place = std::tuple<int, int, int>;
Place PlaceOf(Vector3 at) {
    return {int(std::lround(at.x * 2000)), int(std::lround(at.y * 2000)), int(std::lround(at.z * 2000))};
}

/// Keeps one side of a plane across one of the axes.
class Saw {
public:
    Saw(const Shape& shape, int axis, float at, float side) : from(shape), axis(axis), at(at), side(side) {}

    Shape Cut(const Paint& inside) {
        for (std::size_t i = 0; i < from.triangles.size(); i += 3) CutTriangle(&from.triangles[i]);
        for (std::vector<Vector3>& rim : CollectRims()) Close(rim, inside);
        return std::move(result);
    }

private:
    float DistanceOf(const Corner& corner) const {
        float distance = (corner.position[axis] - at) * side;
        // What lies in the plane is kept.
        return std::abs(distance) < 1e-4f ? 1e-4f : distance;
    }

    std::uint32_t Keep(std::uint32_t corner) {
        auto [entry, isNew] = kept.try_emplace({corner, corner}, std::uint32_t(result.corners.size()));
        if (isNew) result.corners.push_back(from.corners[corner]);
        return entry->second;
    }

    std::uint32_t KeepMiddle(std::uint32_t a, std::uint32_t b) {
        if (a > b) std::swap(a, b);
        auto [entry, isNew] = kept.try_emplace({a, b}, std::uint32_t(result.corners.size()));
        if (isNew) {
            Corner middle = from.corners[a];
            const Corner& other = from.corners[b];
            float share = DistanceOf(middle) / (DistanceOf(middle) - DistanceOf(other));
            middle.position = Mix(middle.position, other.position, share);
            middle.position[axis] = at;
            middle.normal = Normalized(Mix(middle.normal, other.normal, share));
            middle.paint.color = Mix(middle.paint.color, other.paint.color, share);
            result.corners.push_back(middle);
        }
        return entry->second;
    }

    void CutTriangle(const std::uint32_t* corners) {
        std::vector<std::uint32_t> left;
        std::vector<Vector3> cut;
        for (int i = 0; i < 3; i++) {
            std::uint32_t here = corners[i], next = corners[(i + 1) % 3];
            bool isKept = DistanceOf(from.corners[here]) > 0;
            if (isKept) left.push_back(Keep(here));
            if (isKept == (DistanceOf(from.corners[next]) > 0)) continue;
            left.push_back(KeepMiddle(here, next));
            cut.push_back(result.corners[left.back()].position);
        }
        for (std::size_t i = 2; i < left.size(); i++)
            result.triangles.insert(result.triangles.end(), {left[0], left[i - 1], left[i]});
        if (cut.size() != 2 || PlaceOf(cut[0]) == PlaceOf(cut[1])) return;
        for (int i : {0, 1}) edges.emplace(PlaceOf(cut[std::size_t(i)]), cut[std::size_t(1 - i)]);
    }

    /// The closed ones: what is open was only a surface, and has no inside.
    std::vector<std::vector<Vector3>> CollectRims() {
        std::vector<std::vector<Vector3>> rims;
        while (!edges.empty()) {
            Place start = edges.begin()->first, here = start;
            std::vector<Vector3> rim;
            for (auto edge = edges.begin(); edge != edges.end(); edge = edges.find(here)) {
                Vector3 next = edge->second;
                edges.erase(edge);
                auto [first, last] = edges.equal_range(PlaceOf(next));
                auto back = std::find_if(first, last,
                                         [&](const auto& other) { return PlaceOf(other.second) == here; });
                if (back != last) edges.erase(back);
                rim.push_back(next);
                here = PlaceOf(next);
                if (here == start) break;
            }
            if (here == start && rim.size() > 2) rims.push_back(std::move(rim));
        }
        return rims;
    }

    void Close(const std::vector<Vector3>& rim, const Paint& inside) {
        auto pointAt = [&](int i) {
            Vector3 point = rim[std::size_t(i)];
            return Vector2{point[(axis + 1) % 3], point[(axis + 2) % 3]};
        };
        int count = int(rim.size());
        std::vector<int> room(rim.size()), triangles(3 * rim.size());
        int end = CutEars(std::span(room), AreaOfRing(count, pointAt), pointAt, 0, std::span(triangles), 0);
        Vector3 normal;
        normal[axis] = -side;
        std::uint32_t first = std::uint32_t(result.corners.size());
        for (Vector3 point : rim) result.AddCorner(point, normal, inside);
        for (int i = 0; i < end; i += 3) {
            const int* corner = &triangles[std::size_t(i)];
            result.AddTriangle(first + std::uint32_t(corner[0]), first + std::uint32_t(corner[1]),
                               first + std::uint32_t(corner[2]));
        }
    }

    const Shape& from;
    int axis;
    float at;
    float side;
    Shape result;
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> kept;
    std::multimap<Place, Vector3> edges;  // Each cut edge from both of its ends.
};

}  // namespace

Shape Shape::Within(Vector3 min, Vector3 max, const Paint& inside) const {
    Shape shape = *this;
    for (int axis = 0; axis < 3; axis++) {
        shape = Saw(shape, axis, min[axis], 1).Cut(inside);
        shape = Saw(shape, axis, max[axis], -1).Cut(inside);
    }
    return shape;
}

}  // namespace ModelTool
