/*
 * Measures objects as boxes and turns boxes into ranges on the screen or against two planes.
 * LocalBounds and WorldBounds collect the boxes of components in a Union, which CalcBounds also
 * uses for corners sent through a matrix. Mesh points, box distances and ranges all start from the
 * eight corners of CalcBoundsPositions. The Wrap functions take a centre, mostly from these
 * measurements, and leave it to WrapCenterPoint to put a new parent there.
 */
#include "zelk/scene_objects/BoundsExt.h"

#include "engine/graphics/Mesh.h"
#include "engine/physics/Collider.h"
#include "engine/rendering/Camera.h"
#include "engine/rendering/MeshRenderer.h"
#include "zelk/scene_objects/GameObjectExt.h"
#include "zelk/scene_objects/TransformExt.h"

namespace Zelk {
namespace {

/// Grows around what is added; the first thing alone decides where it begins.
class Union {
public:
    // The first box replaces the default one instead of joining it. Otherwise a single box from 5
    // to 6 would come out as 0 to 6, stretched to the origin.
    void Add(const Bounds& bounds) {
        if (std::exchange(isEmpty, false))
            result = bounds;
        else
            result.Encapsulate(bounds);
    }
    void Add(Vector3 point) { Add(Bounds{point, {}}); }
    const Bounds& Get() const { return result; }

private:
    Bounds result;
    bool isEmpty = true;
};

template <class Renderers>
Bounds LocalBounds(const Transform& space, const Renderers& renderers) {
    Matrix4x4 toSpace = space.WorldToLocal();
    Union box;
    // The product works from right to left: out of the mesh's space into the world, then into
    // `space`. Boxing only once, at the end, keeps the result tighter than turning a finished
    // world box would. Renderers without a mesh are passed over.
    for (const Ref<MeshRenderer>& renderer : renderers)
        if (const Ref<Mesh>& mesh = renderer->GetMesh())
            box.Add(CalcBounds(mesh->GetBounds(), toSpace * renderer->GetTransform()->LocalToWorld()));
    return box.Get();
}

template <class T>
Bounds WorldBounds(const ObjectOrComponent& object) {
    Union box;
    for (const Ref<T>& component : GetComponentsInChildrenListPool<T>(object))
        box.Add(component->WorldBounds());
    return box.Get();
}

}  // namespace

std::array<Vector3, 8> CalcBoundsPositions(const Bounds& bounds) {
    std::array<Vector3, 8> corners;
    Vector3 ends[] = {bounds.Min(), bounds.Max()};
    // The index is read as three bits. For i = 5 they are 1, 0, 1: the greatest x, the least y and
    // the greatest z.
    for (int i = 0; i < 8; i++) corners[std::size_t(i)] = {ends[i / 4].x, ends[i / 2 % 2].y, ends[i % 2].z};
    return corners;
}

Bounds CalcBounds(const Bounds& bounds, const Matrix4x4& matrix) {
    Union box;
    // The new box is aligned to the axes again and may be larger: a cube of side 1 turned by 45
    // degrees about y becomes 1.41 wide in x and z.
    for (Vector3 corner : CalcBoundsPositions(bounds)) box.Add(matrix.ProjectedPoint(corner));
    return box.Get();
}

float GetDistanceBounds(const Bounds& from, const Bounds& to) {
    float nearest = std::numeric_limits<float>::max();
    // The order of the arguments matters. From a box of -1 to 1 on each axis to one of -10 to 10
    // around it this gives 15.6, the way to a corner; the other way round it gives 0.
    for (Vector3 corner : CalcBoundsPositions(to)) nearest = std::min(nearest, from.SquaredDistance(corner));
    return std::sqrt(nearest);
}

Bounds GetMeshLocalBounds(const ObjectOrComponent& object) {
    return LocalBounds(*object->GetTransform(), GetComponentsInChildrenListPool<MeshRenderer>(object));
}

Bounds GetMeshLocalBoundsWithoutChildren(const ObjectOrComponent& object) {
    return LocalBounds(*object->GetTransform(), GetComponentsListPool<MeshRenderer>(object));
}

ListPool<Vector3>::Handle GetMeshBoundsWorldPointsNonAlloc(const ObjectOrComponent& object) {
    auto points = ListPool<Vector3>::Rent();
    for (const Ref<MeshRenderer>& renderer : GetComponentsInChildrenListPool<MeshRenderer>(object)) {
        const Ref<Mesh>& mesh = renderer->GetMesh();
        if (!mesh) continue;
        for (Vector3 corner : CalcBoundsPositions(mesh->GetBounds()))
            points->push_back(renderer->GetTransform()->LocalToWorld().Point(corner));
    }
    return points;
}

Bounds GetRendererBounds(const ObjectOrComponent& object) { return WorldBounds<Renderer>(object); }
Bounds GetColliderBounds(const ObjectOrComponent& object) { return WorldBounds<Collider>(object); }

Ref<SceneObject> WrapCenterPoint(const Ref<SceneObject>& item, Vector3 center) {
    Ref<SceneObject> wrapper = SceneObject::Create(item->Name() + "(Parent)");
    // Placed before it takes the item in; moved afterwards, it would carry the item along.
    wrapper->GetTransform()->SetPosition(center);
    // Must come before the item changes its parent, for after that Parent() would give the wrapper
    // itself.
    wrapper->GetTransform()->SetParent(item->GetTransform()->Parent());
    item->GetTransform()->SetParent(wrapper->GetTransform());
    return wrapper;
}

// Without any renderer the centre is the world's origin, and the wrapper is put there.
Ref<SceneObject> WrapRendererBoundsCenter(const Ref<SceneObject>& item) {
    return WrapCenterPoint(item, GetRendererBounds(item).center);
}

Ref<SceneObject> WrapMeshLocalBoundsCenter(const Ref<SceneObject>& item) {
    // The centre is measured in the item's space and has to be brought into the world. Without a
    // mesh it is the item's own position.
    return WrapCenterPoint(item, item->GetTransform()->LocalToWorld().Point(GetMeshLocalBounds(item).center));
}

Ref<SceneObject> WrapCenter2(const Ref<SceneObject>& item, const Bounds& bounds) {
    return WrapCenterPoint(item, bounds.center);
}

void RedoCentering(const Ref<SceneObject>& item, const Ref<SceneObject>& wrapper) {
    // Measures the renderers whichever function made the wrapper, so one from
    // WrapMeshLocalBoundsCenter may end up at a slightly different centre.
    SetPositionParentOnly(wrapper->GetTransform(), GetRendererBounds(item).center);
}

MinMax GetScreenRange(const Camera& camera, const Bounds& bounds) {
    return GetScreenRange(camera, CalcBoundsPositions(bounds));
}

MinMax GetScreenRange(const Camera& camera, std::span<const Vector3> worldPoints) {
    return RangeOf(worldPoints, [&](Vector3 point) { return camera.WorldToScreen(point).Xy(); });
}

void ProjectBoundingBoxMinMax(const Ref<Transform>& cameraTransform, Vector3 point, Vector2& min,
                              Vector2& max) {
    // There is no perspective here: a point 2 to the right counts as 2 at any depth. The caller's
    // min and max must already hold a range, since they are only widened.
    SetMinMax(cameraTransform->WorldToLocal().Point(point).Xy(), min, max);
}

static Vector2 CrossPlanePoint(const Plane& horizonPlane, const Plane& verticalPlane, Vector3 point) {
    return {verticalPlane.SignedDistance(point), horizonPlane.SignedDistance(point)};
}

void GetCrossPlanePoint(const Plane& horizonPlane, const Plane& verticalPlane, Vector3 pos, Vector2& min,
                        Vector2& max) {
    SetMinMax(CrossPlanePoint(horizonPlane, verticalPlane, pos), min, max);
}

MinMax GetCrossPlaneRange(const Bounds& bounds, const Ray& ray, Vector3 upDir) {
    // upDir needs to point only roughly upwards, as `up` is worked out again at right angles to
    // the ray. With a ray along +z, both (0, 1, 0) and (0, 1, 1) give side -x and up +y, so x
    // grows towards -x. An upDir parallel to the ray leaves no side to compute.
    Vector3 side = Normalized(Cross(ray.direction, upDir));
    Vector3 up = Normalized(Cross(side, ray.direction));
    return GetCrossPlaneRange(bounds, Plane::Through(ray.origin, up), Plane::Through(ray.origin, side));
}

MinMax GetCrossPlaneRange(const Bounds& bounds, const Plane& horizonPlane, const Plane& verticalPlane) {
    // Corners are enough for an exact range, because the distance from a plane changes linearly
    // and so is greatest and least at corners.
    return RangeOf(CalcBoundsPositions(bounds),
                   [&](Vector3 point) { return CrossPlanePoint(horizonPlane, verticalPlane, point); });
}

}  // namespace Zelk
