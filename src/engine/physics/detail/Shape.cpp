/*
 * Answers rays, sweeps and overlaps for a collider's shape. A single solid goes straight to the
 * function of the same name for solids. Of a mesh, the triangles near the question are fetched,
 * brought into the world and tried one after the other; only rays are handed to the mesh itself,
 * in its own space. The triangle lists are static to save allocations, so none of these functions
 * may run twice at once.
 */
#include "engine/physics/detail/Shape.h"

#include <algorithm>

#include "engine/physics/CollisionMesh.h"
#include "engine/scene/Transform.h"

namespace Engine::Detail {
namespace {

/// The mesh's triangles near a box, in the world.
void FindTriangles(const Shape& shape, const Bounds& box, std::vector<Solid>& found) {
    found.clear();
    const Matrix4x4& toWorld = shape.meshPlace->LocalToWorld();
    shape.mesh->FindTriangles(toWorld.Inverse().Box(box), found);
    // Mirroring turns the winding round. Sides (1,0,0) and (0,1,0) have their front at +z;
    // mirrored in x they give -z, and swapping them gives +z again.
    bool isMirrored = toWorld.LossyScale().x < 0;
    for (Solid& triangle : found) {
        triangle.center = toWorld.Point(triangle.center);
        // A triangle's centre is one of its corners, and its first two axes are the sides that
        // start there. Sides must not be shifted, only turned and scaled.
        for (int i = 0; i < 2; i++) triangle.axes[i] = toWorld.Direction(triangle.axes[i]);
        if (isMirrored) std::swap(triangle.axes[0], triangle.axes[1]);
    }
}

// Not normalized: callers that need only the sign of a product save the root.
Vector3 FrontOf(const Solid& triangle) { return Cross(triangle.axes[0], triangle.axes[1]); }

}  // namespace

Bounds Shape::GetBounds() const {
    return mesh ? meshPlace->LocalToWorld().Box(mesh->GetBounds()) : solid.GetBounds();
}

bool Raycast(const Ray& ray, float length, const Shape& shape, Contact& contact) {
    if (!shape.mesh) return Raycast(ray, length, shape.solid, contact);

    // Only the part of the way around the mesh, which is short enough to measure by fractions.
    Bounds around = shape.GetBounds();
    // A flat mesh has a box without depth, and a fraction of nothing says nothing. For a floor at
    // 0 and a ray straight down from 5, the part runs from 4.99 to 5.01, and fraction 0.5 gives 5.
    around.extents += Vector3::One() * 0.01f;
    float enter, leave;
    if (!Clip(ray, around, enter, leave) || enter > length) return false;
    leave = std::min(leave, length);
    Matrix4x4 toMesh = shape.meshPlace->WorldToLocal();
    float fraction;
    Vector3 normal;
    if (!shape.mesh->Raycast(toMesh.Point(ray.At(enter)), toMesh.Point(ray.At(leave)), fraction, normal))
        return false;
    contact.distance = enter + (leave - enter) * fraction;
    contact.point = ray.At(contact.distance);
    // Normals need the inverse transposed, or uneven scale would tilt them off the surface. Scaled
    // by 2 in x, the normal (1,1,0) has to point along (0.5,1,0).
    contact.normal = Normalized(toMesh.Transposed().Direction(normal));
    return true;
}

bool Sweep(const Solid& moving, Vector3 direction, float length, const Shape& shape, Contact& contact) {
    if (!shape.mesh) return Sweep(moving, direction, length, shape.solid, contact);

    Bounds reach = shape.GetBounds(), start = moving.GetBounds();
    // With the box grown by the moving solid's extents, the sweep becomes a ray from its centre.
    reach.extents += start.extents;
    float enter, leave;
    if (!Clip({start.center, direction}, reach, enter, leave) || enter > length) return false;
    Bounds way = start;
    way.center = start.center + direction * enter;
    way.Encapsulate({start.center + direction * std::min(leave, length), start.extents});

    static std::vector<Solid> triangles;
    FindTriangles(shape, way, triangles);
    bool isHit = false;
    for (const Solid& triangle : triangles) {
        Vector3 front = Normalized(FrontOf(triangle));
        // Triangles that the solid leaves through their front are skipped. Those almost parallel
        // to the way count only if the contact faces the motion: gliding over a floor gives a
        // product near 0 and is ignored, an edge met at -0.7 stops it.
        constexpr float along = 1e-3f, head = -0.1f;
        if (Dot(front, direction) > along) continue;
        Contact next;
        if (!Sweep(moving, direction, length, triangle, next)) continue;
        // What it glides along has edges, too, such as the upper one of a wall.
        if (Dot(front, direction) > -along && Dot(next.normal, direction) > head) continue;
        isHit = true;
        // From here on only triangles at most this far away can be hit, so the last hit is the
        // nearest.
        length = next.distance;
        contact = next;
    }
    return isHit;
}

bool FindOverlap(const Solid& solid, const Shape& shape, Gap& gap) {
    if (!shape.mesh) {
        gap = Measure(solid, shape.solid);
        return gap.distance < 0;
    }
    static std::vector<Solid> triangles;
    FindTriangles(shape, solid.GetBounds(), triangles);
    gap.distance = 0;
    for (const Solid& triangle : triangles) {
        // With the centre behind a triangle, its gap would push the solid further through.
        if (Dot(FrontOf(triangle), solid.center - triangle.center) < 0) continue;
        Gap next = Measure(solid, triangle);
        if (next.distance < gap.distance) gap = next;
    }
    return gap.distance < 0;
}

bool Touch(const Solid& solid, const Shape& shape) {
    if (!shape.mesh) return Touch(solid, shape.solid);
    static std::vector<Solid> triangles;
    FindTriangles(shape, solid.GetBounds(), triangles);
    return std::ranges::any_of(triangles, [&](const Solid& triangle) { return Touch(solid, triangle); });
}

bool Touch(const Shape& a, const Shape& b) {
    if (!a.mesh) return Touch(a.solid, b);
    if (!b.mesh) return Touch(b.solid, a);
    // The call below fills the list of the other Touch, not this one, so the loop's triangles stay
    // intact.
    static std::vector<Solid> triangles;
    FindTriangles(a, b.GetBounds(), triangles);
    return std::ranges::any_of(triangles, [&](const Solid& triangle) { return Touch(triangle, b); });
}

}  // namespace Engine::Detail
