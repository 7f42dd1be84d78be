#include "RayTree.h"

#include <algorithm>
#include <numeric>

namespace ModelTool {
namespace {

Vector3 Lower(Vector3 a, Vector3 b) { return {std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}; }
Vector3 Higher(Vector3 a, Vector3 b) { return {std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)}; }

constexpr int fewTriangles = 4;

}  // namespace

RayTree::RayTree(std::vector<Vector3> given) : corners(std::move(given)) {
    std::size_t count = corners.size() / 3;
    triangles.resize(count);
    std::iota(triangles.begin(), triangles.end(), 0);
    for (std::size_t i = 0; i < count; i++)
        middles.push_back((corners[3 * i] + corners[3 * i + 1] + corners[3 * i + 2]) / 3);
    if (count) Build(0, int(count));
}

int RayTree::Build(int first, int last) {
    constexpr float huge = 1e9f;
    Box box{{huge, huge, huge}, {-huge, -huge, -huge}, {-1, -1}, first, last};
    Vector3 low = box.low;
    Vector3 high = box.high;
    for (int i = first; i < last; i++) {
        std::size_t triangle = std::size_t(triangles[std::size_t(i)]);
        for (std::size_t k = 0; k < 3; k++) {
            box.low = Lower(box.low, corners[3 * triangle + k]);
            box.high = Higher(box.high, corners[3 * triangle + k]);
        }
        low = Lower(low, middles[triangle]);
        high = Higher(high, middles[triangle]);
    }
    int self = int(boxes.size());
    boxes.push_back(box);
    if (last - first > fewTriangles) {
        Vector3 size = high - low;
        int axis = size.x > size.y ? (size.x > size.z ? 0 : 2) : (size.y > size.z ? 1 : 2);
        int half = (first + last) / 2;
        std::nth_element(
            triangles.begin() + first, triangles.begin() + half, triangles.begin() + last,
            [&](int a, int b) { return middles[std::size_t(a)][axis] < middles[std::size_t(b)][axis]; });
        int left = Build(first, half);
        int right = Build(half, last);
        boxes[std::size_t(self)].children[0] = left;
        boxes[std::size_t(self)].children[1] = right;
    }
    return self;
}

template <class Use>
void RayTree::TryTriangle(const Ray& ray, int triangle, const float& reach, const Use& use) const {
    const Vector3* corner = &corners[3 * std::size_t(triangle)];
    Vector3 side1 = corner[1] - corner[0];
    Vector3 side2 = corner[2] - corner[0];
    Vector3 p = Cross(ray.direction, side2);
    float determinant = Dot(side1, p);
    if (std::abs(determinant) < 1e-9f) return;
    Vector3 from = ray.origin - corner[0];
    float u = Dot(from, p) / determinant;
    if (u < 0 || u > 1) return;
    Vector3 q = Cross(from, side1);
    float v = Dot(ray.direction, q) / determinant;
    if (v < 0 || u + v > 1) return;
    float distance = Dot(side2, q) / determinant;
    if (distance > 1e-4f && distance < reach) use(distance, determinant < 0);
}

template <class Use>
void RayTree::Visit(const Ray& ray, const float& reach, const Use& use) const {
    if (boxes.empty()) return;
    Vector3 inverse;
    for (int axis = 0; axis < 3; axis++) {
        float part = ray.direction[axis];
        inverse[axis] = 1 / (std::abs(part) > 1e-9f ? part : 1e-9f);
    }
    int waiting[64] = {0};
    int count = 1;
    while (count > 0) {
        const Box& box = boxes[std::size_t(waiting[--count])];
        Vector3 a = (box.low - ray.origin) * inverse;
        Vector3 b = (box.high - ray.origin) * inverse;
        Vector3 enter = Lower(a, b);
        Vector3 leave = Higher(a, b);
        if (std::max({enter.x, enter.y, enter.z, 0.f}) > std::min({leave.x, leave.y, leave.z, reach}))
            continue;
        if (box.children[0] < 0) {
            for (int i = box.first; i < box.last; i++)
                TryTriangle(ray, triangles[std::size_t(i)], reach, use);
        } else {
            for (int child : box.children) waiting[count++] = child;
        }
    }
}

float RayTree::Cast(const Ray& ray, float reach) const {
    Visit(ray, reach, [&](float distance, bool) { reach = distance; });
    return reach;
}

bool RayTree::BeginsInside(const Ray& ray) const {
    std::vector<std::pair<float, bool>> met;
    Visit(ray, 1e6f, [&](float distance, bool isBack) { met.emplace_back(distance, isBack); });
    std::ranges::sort(met);
    int entered = 0;
    for (auto [distance, isBack] : met) {
        entered += isBack ? -1 : 1;
        if (entered < 0) return true;
    }
    return false;
}

bool IsInside(const RayTree& tree, Vector3 place, Vector3 normal) {
    bool isInside = true;
    Spread(normal, 12, [&](Vector3 direction) { return isInside = tree.BeginsInside({place, direction}); });
    return isInside;
}

}  // namespace ModelTool
