#pragma once

#include <cmath>
#include <vector>

#include "engine/math/Shapes.h"

namespace ModelTool {

using namespace Engine;

/// Triangles sorted into boxes within boxes, to ask quickly what a ray meets.
class RayTree {
public:
    /// Three corners for each triangle.
    explicit RayTree(std::vector<Vector3> corners);

    /// How far it is to the first triangle, at most `reach`.
    float Cast(const Ray& ray, float reach) const;
    /// Whether the ray first leaves something solid that it has not entered. Whatever stands further away
    /// does not matter, also when it is not closed.
    bool BeginsInside(const Ray& ray) const;

private:
    struct Box {
        Vector3 low;
        Vector3 high;
        /// Its halves; none for a box that holds triangles.
        int children[2] = {-1, -1};
        int first = 0;
        int last = 0;
    };

    int Build(int first, int last);
    /// Calls `use(distance, isBack)` for triangles that the ray meets before `reach`, which may change
    /// meanwhile.
    template <class Use>
    void Visit(const Ray& ray, const float& reach, const Use& use) const;
    template <class Use>
    void TryTriangle(const Ray& ray, int triangle, const float& reach, const Use& use) const;

    std::vector<Vector3> corners;
    std::vector<Vector3> middles;
    std::vector<int> triangles;
    std::vector<Box> boxes;
};

/// Calls `use(direction)` for rays spread evenly over the half sphere round a normal, more of them near it,
/// until it returns false. Another turn gives others.
template <class Use>
void Spread(Vector3 normal, int count, const Use& use, float turn = 0) {
    Vector3 across = Normalized(Cross(std::abs(normal.y) < 0.9f ? Vector3::Up() : Vector3::Right(), normal));
    Vector3 third = Cross(normal, across);
    for (int i = 0; i < count; i++) {
        float height = std::sqrt(1 - (float(i) + 0.5f) / float(count));
        float width = std::sqrt(1 - height * height);
        float angle = turn + float(i) * 2.39996f;
        if (!use(across * (width * std::cos(angle)) + third * (width * std::sin(angle)) + normal * height))
            return;
    }
}

/// Whether a place on a face with this normal lies in something solid.
bool IsInside(const RayTree& tree, Vector3 place, Vector3 normal);

}  // namespace ModelTool
