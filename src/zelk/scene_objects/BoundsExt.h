#pragma once

#include <algorithm>
#include <array>
#include <span>

#include "engine/math/Matrix.h"
#include "engine/math/Shapes.h"
#include "engine/rendering/Fwd.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

// How large things are, in the world and on the screen. What is inactive does not count, and what has nothing
// to measure gives an empty box at the origin.

namespace Zelk {

/// The ends of a range in two directions.
struct MinMax {
    Vector2 min;
    Vector2 max;
    constexpr bool operator==(const MinMax&) const = default;
};
/// Widens the range so that it holds the point.
constexpr void SetMinMax(Vector2 v, Vector2& min, Vector2& max) {
    min = {std::min(min.x, v.x), std::min(min.y, v.y)};
    max = {std::max(max.x, v.x), std::max(max.y, v.y)};
}
/// The range of what the function makes of each element; zero without elements.
template <class Range, class Project>
MinMax RangeOf(const Range& range, Project project) {
    MinMax result;
    bool isEmpty = true;
    for (const auto& element : range) {
        Vector2 at = project(element);
        if (std::exchange(isEmpty, false)) result = {at, at};
        SetMinMax(at, result.min, result.max);
    }
    return result;
}

/// x changes slowest, z fastest.
std::array<Vector3, 8> CalcBoundsPositions(const Bounds& bounds);
/// The box around what the corners become, also under a projection.
Bounds CalcBounds(const Bounds& bounds, const Matrix4x4& matrix);
/// From the first box to the nearest corner of the second one.
float GetDistanceBounds(const Bounds& from, const Bounds& to);

/// In the object's own space.
Bounds GetMeshLocalBounds(const ObjectOrComponent& object);
Bounds GetMeshLocalBoundsWithoutChildren(const ObjectOrComponent& object);
/// The eight corners of each mesh's own box, in the world. Follows the shape more closely than one box.
ListPool<Vector3>::Handle GetMeshBoundsWorldPointsNonAlloc(const ObjectOrComponent& object);
Bounds GetRendererBounds(const ObjectOrComponent& object);
Bounds GetColliderBounds(const ObjectOrComponent& object);

// Put an object below a new one that stands at its centre, so that it can be turned about that. The object
// stays where it is; the new one is called after it, with "(Parent)".

Ref<SceneObject> WrapCenterPoint(const Ref<SceneObject>& item, Vector3 center);
Ref<SceneObject> WrapRendererBoundsCenter(const Ref<SceneObject>& item);
Ref<SceneObject> WrapMeshLocalBoundsCenter(const Ref<SceneObject>& item);
/// At the centre of a box in the world that the caller knows already.
Ref<SceneObject> WrapCenter2(const Ref<SceneObject>& item, const Bounds& bounds);
/// Moves the new one to the centre again.
void RedoCentering(const Ref<SceneObject>& item, const Ref<SceneObject>& wrapper);

/// In pixels.
MinMax GetScreenRange(const Camera& camera, const Bounds& bounds);
MinMax GetScreenRange(const Camera& camera, std::span<const Vector3> worldPoints);

// These two widen a range by one point of the world.

/// By how far it lies to the right and above the camera's middle, in metres.
void ProjectBoundingBoxMinMax(const Ref<Transform>& cameraTransform, Vector3 point, Vector2& min,
                              Vector2& max);
/// By its distances from the two planes: x from the upright one, y from the level one.
void GetCrossPlanePoint(const Plane& horizonPlane, const Plane& verticalPlane, Vector3 pos, Vector2& min,
                        Vector2& max);

/// How far the box reaches sideways and upwards of a ray, seen along it.
MinMax GetCrossPlaneRange(const Bounds& bounds, const Ray& ray, Vector3 upDir);
/// The same for two planes, as GetCrossPlanePoint counts.
MinMax GetCrossPlaneRange(const Bounds& bounds, const Plane& horizonPlane, const Plane& verticalPlane);

}  // namespace Zelk
