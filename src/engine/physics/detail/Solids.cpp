/*
 * Measures how solids lie to each other and where rays and moving solids meet them. A solid is a
 * core, such as a point, a line or a box, with a radius around it. Gaps are found between the
 * cores, and the radii are taken off afterwards; only when cores overlap does Measure ask Bullet
 * for the depth. Sweep goes forward by one gap after the other until almost nothing is left. Rays
 * are solved directly for each kind of core.
 */
#include "engine/physics/detail/Solids.h"

#include <BulletCollision/NarrowPhaseCollision/btGjkEpa3.h>

#include <algorithm>

#include "engine/physics/detail/Bullet.h"
#include "engine/physics/detail/Nearest.h"

namespace Engine::Detail {
namespace {

// Solids closer than this touch.
constexpr float touching = 1e-4f;

/// The core of a solid, as Bullet asks for it.
struct BulletCore {
    const Solid& solid;
    // Where the core is placed, instead of at the solid's own centre. Measure uses this to keep
    // the numbers near the origin.
    Vector3 center;

    // NOLINTBEGIN(readability-identifier-naming)
    btVector3 getLocalSupportWithMargin(const btVector3& direction) const {
        return ToBullet(center + FarthestCorner(solid, FromBullet(direction)));
    }
    // The support points already contain the centre, so a transform here would shift them twice.
    const btTransform& getWorldTransform() const { return btTransform::getIdentity(); }
    // NOLINTEND(readability-identifier-naming)
};

/// Between the cores alone. False when they overlap.
bool MeasureCores(const Solid& solid, const Solid& other, Gap& gap) {
    Vector3 way;
    // On false the gap is left as it was, and Measure relies on that for its defaults.
    if (!FindNearest(solid, other, gap.point, way)) return false;
    gap.distance = Length(way);
    gap.normal = way / gap.distance;
    return true;
}

bool RaycastBall(const Ray& ray, Vector3 center, float radius, float& distance) {
    Vector3 way = center - ray.origin;
    float along = Dot(way, ray.direction);
    float aside = SquaredLength(way - ray.direction * along);
    if (along < 0 || aside > radius * radius) return false;
    // Back from the point nearest to the centre by half the chord. With the centre 10 ahead and 3
    // aside and a radius of 5, that is 10 - 4 = 6. A start inside gives a negative distance.
    distance = along - std::sqrt(radius * radius - aside);
    return distance >= 0;
}

bool RaycastCapsule(const Ray& ray, const Solid& solid, Contact& contact) {
    float halfLength = Length(solid.axes[0]);
    Vector3 axis = solid.axes[0] / halfLength;
    auto place = [&](Vector3 point) {
        return std::clamp(Dot(point - solid.center, axis), -halfLength, halfLength);
    };
    if (Distance(ray.origin, solid.center + axis * place(ray.origin)) <= solid.radius) return false;

    // Seen along the axis it is a circle. Where the ray enters that, it has met the side, or one of the balls
    // at the ends comes first.
    Vector3 across = ray.direction - axis * Dot(ray.direction, axis);
    // Lengths across the axis become lengths along the ray when divided by this. At 45 degrees it
    // is 0.71, so 1 across takes 1.41 of the ray.
    float speed = Length(across);
    float distance = 0;
    if (speed > 1e-6f) {
        Vector3 way = solid.center - ray.origin;
        way -= axis * Dot(way, axis);
        float along = Dot(way, across) / speed;
        float aside = SquaredLength(way) - along * along;
        if (aside > solid.radius * solid.radius) return false;
        float half = std::sqrt(solid.radius * solid.radius - aside);
        if (along + half < 0) return false;
        // A ray may start within the circle but beyond an end. Then it stays at 0, and the height
        // there chooses the ball.
        distance = std::max(0.f, (along - half) / speed);
    }
    float height = Dot(ray.At(distance) - solid.center, axis);
    if (std::abs(height) > halfLength || speed <= 1e-6f) {
        // A ray along the axis gets here with distance 0, so the end on the side of its start is
        // tried.
        Vector3 end = solid.center + axis * std::copysign(halfLength, height);
        if (!RaycastBall(ray, end, solid.radius, distance)) return false;
    }
    contact.distance = distance;
    contact.normal = Normalized(ray.At(distance) - solid.center - axis * place(ray.At(distance)));
    return true;
}

/// Also for boxes that were sheared.
bool RaycastBox(const Ray& ray, const Solid& solid, Contact& contact) {
    const Vector3* axes = solid.axes;
    Vector3 way = ray.origin - solid.center;
    float enter = -std::numeric_limits<float>::infinity(), leave = -enter;
    for (int i = 0; i < 3; i++) {
        // In units of this axis, the box reaches from -1 to 1.
        Vector3 across = Cross(axes[(i + 1) % 3], axes[(i + 2) % 3]);
        // Negative when the axes are left-handed. The quotients below cancel the sign, but the
        // normal has to take it into account.
        float unit = Dot(axes[i], across);
        float start = Dot(way, across) / unit, speed = Dot(ray.direction, across) / unit;
        if (speed == 0) {
            if (std::abs(start) > 1) return false;
            continue;
        }
        // Where the ray comes through the nearer of the two faces. For an axis of length 2 and a
        // start 6 out, start is 3 and speed -0.5: it enters at (1 - 3) / -0.5 = 4 and leaves at 8.
        float first = (-std::copysign(1.f, speed) - start) / speed;
        leave = std::min(leave, (std::copysign(1.f, speed) - start) / speed);
        // It is inside only once it is between all three pairs of faces, so the last one entered
        // is the face that was hit.
        if (first > enter) {
            enter = first;
            contact.normal = across * (speed * unit > 0 ? -1.f : 1.f);
        }
    }
    if (enter < 0 || enter > leave) return false;
    contact.distance = enter;
    contact.normal = contact.normal / Length(contact.normal);
    return true;
}

}  // namespace

bool Clip(const Ray& ray, const Bounds& box, float& enter, float& leave) {
    // Starting from 0 makes a ray from within the box enter at once, and a box behind it fails, as
    // leave is then negative.
    enter = 0;
    leave = std::numeric_limits<float>::infinity();
    Vector3 min = box.Min(), max = box.Max();
    for (int i = 0; i < 3; i++) {
        // Dividing by 0 would give no number when the origin lies exactly on a face.
        if (ray.direction[i] == 0) {
            if (ray.origin[i] < min[i] || ray.origin[i] > max[i]) return false;
            continue;
        }
        float a = (min[i] - ray.origin[i]) / ray.direction[i];
        float b = (max[i] - ray.origin[i]) / ray.direction[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave;
}

bool Raycast(const Ray& ray, float length, const Solid& solid, Contact& contact) {
    bool isHit = false;
    switch (solid.core) {
        case Solid::Core::Point:
            isHit = RaycastBall(ray, solid.center, solid.radius, contact.distance);
            contact.normal = Normalized(ray.At(contact.distance) - solid.center);
            break;
        case Solid::Core::Line:
            isHit = RaycastCapsule(ray, solid, contact);
            break;
        case Solid::Core::Box:
            isHit = RaycastBox(ray, solid, contact);
            break;
        default:
            break;
    }
    // Also computed after a miss, when it means nothing: the contact may be read only if the
    // result is true.
    contact.point = ray.At(contact.distance);
    return isHit && contact.distance <= length;
}

Gap Measure(const Solid& solid, const Solid& other) {
    // What is returned, apart from the radii, if neither search finds an answer.
    Gap gap{.distance = 0, .normal = Vector3::Up(), .point = solid.center};
    if (!MeasureCores(solid, other, gap)) {
        btGjkEpaSolver3::sResults depth;
        Vector3 way = other.center - solid.center;
        if (btGjkEpaSolver3_Penetration(BulletCore{solid, {}}, BulletCore{other, way}, ToBullet(way), depth))
            gap = {depth.distance, FromBullet(depth.normal), solid.center + FromBullet(depth.witnesses[1])};
    }
    // Cores 1 apart with radii 0.3 and 0.5 leave 0.2; cores 0.6 apart give -0.2, an overlap. The
    // point moves from the other's core out to its surface.
    gap.distance -= solid.radius + other.radius;
    gap.point += gap.normal * other.radius;
    return gap;
}

bool Touch(const Solid& solid, const Solid& other) {
    Gap gap;
    // Overlapping cores are answer enough, so the search for the depth is saved.
    return !MeasureCores(solid, other, gap) || gap.distance <= solid.radius + other.radius + touching;
}

bool Sweep(const Solid& moving, Vector3 direction, float length, const Solid& other, Contact& contact) {
    // Far away nothing can happen.
    Bounds reach = other.GetBounds();
    reach.extents += moving.GetBounds().extents;
    float distance, leave;
    // The first step leads straight to where the boxes meet. Nothing can touch before that.
    if (!Clip({moving.GetBounds().center, direction}, reach, distance, leave)) return false;

    Solid there = moving;
    Gap gap;
    for (int i = 0; i < 32; i++) {
        if (distance > length) return false;
        there.center = moving.center + direction * distance;
        // Overlapping cores have no gap to give a direction, so they count as met head on.
        if (!MeasureCores(there, other, gap)) gap = {0, -direction, there.center};
        float left = gap.distance - moving.radius - other.radius;
        // Convex solids pass each other when the gap does not close. Otherwise they cannot meet before it is
        // used up.
        float closing = -Dot(gap.normal, direction);
        // Has to come before the test for touching: solids that touch but part or glide must not
        // stop each other.
        if (closing < 1e-5f) return false;
        if (left <= touching) break;
        // The gap shrinks by at most `closing` per unit of way, so this cannot jump past the
        // other. With 1 left and closing 0.5 it goes nearly 2. Aiming at half of `touching` lets
        // the loop end in a finite number of steps.
        distance += (left - touching / 2) / closing;
    }
    contact = {distance, gap.point + gap.normal * other.radius, gap.normal};
    // Between cores that all but touch it is hard to tell in which direction the gap lies.
    there.center -= direction * 2e-3f;
    // Radii usually hold the cores further apart, so this concerns solids with hardly any radius
    // and those that began deep inside. A little way back the direction is clear.
    if (gap.distance < 1e-3f && MeasureCores(there, other, gap)) contact.normal = gap.normal;
    return true;
}

}  // namespace Engine::Detail
