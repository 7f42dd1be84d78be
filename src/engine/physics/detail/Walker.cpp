/*
 * Moves a capsule by one motion among the colliders around it, all within the constructor. It
 * collects the obstacles, pushes the capsule out of them, and then goes up, sideways and down.
 * Look finds the nearest obstacle on a way, Advance goes there and stops a little before it, and
 * Touch notes what was met. The obstacles are shared by all walkers and collected anew by each, so
 * one has to finish before the next begins.
 */
#include "engine/physics/detail/Walker.h"

#include <algorithm>

#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/detail/ColliderWorld.h"
#include "engine/scene/SceneObject.h"

namespace Engine::Detail {
namespace {

// The capsule keeps this far from everything, so that it is never caught on what it glides along.
constexpr float skin = 0.01f;

// What may be in the way of the present move.
std::vector<ColliderProxy*> obstacles;

Vector3 Flat(Vector3 v) { return Normalized(Vector3{v.x, 0, v.z}); }

}  // namespace

// The cosine of the slope limit is lowered a little, so that rounding does not make ground right
// at the limit too steep: for 45 degrees it is 0.706 instead of 0.707.
Walker::Walker(const Collider& self, const Solid& capsule, Vector3 motion, const WalkOptions& options)
    : capsule(capsule),
      start(capsule.center),
      gentle(std::cos(Radians(options.slopeLimit)) - 1e-3f),
      stepHeight(options.stepHeight),
      canStep(options.wasGrounded && motion.y <= 0 && options.stepHeight > 0) {
    FindObstacles(self, motion, options.passedLayers);
    BackOff();
    if (motion.y > 0) Touch(Advance({0, motion.y, 0}));
    Walk({motion.x, 0, motion.z});
    // Also called with a depth of 0, because this is where the ground is felt.
    if (motion.y <= 0) Fall(-motion.y);
}

void Walker::FindObstacles(const Collider& self, Vector3 motion, unsigned passedLayers) {
    Bounds reach = capsule.GetBounds();
    // Wide enough for the whole move with its step up and down, so one search serves all the
    // sweeps that follow.
    reach.extents += Vector3::One() * (Length(motion) + stepHeight + 4 * skin);
    obstacles.clear();
    for (ColliderProxy* proxy : ColliderWorld::FindIn(reach))
        if (!proxy->isTrigger && !(passedLayers >> proxy->object.Layer() & 1) &&
            Physics::DoLayersTouch(self.GetSceneObject()->Layer(), proxy->object.Layer()) &&
            !proxy->object.GetTransform()->IsChildOf(*self.GetTransform()) && !self.Ignores(proxy->collider))
            obstacles.push_back(proxy);
}

void Walker::BackOff() {
    // Leaving one obstacle may lead into another, so all are tried again, up to four times.
    for (int i = 0; i < 4; i++) {
        bool isFree = true;
        for (const ColliderProxy* proxy : obstacles) {
            Solid around = capsule;
            around.radius += skin / 2;
            Gap gap;
            if (!FindOverlap(around, proxy->shape, gap)) continue;
            // The distance is negative and was measured with half a skin more. Sunk in by 0.02, it
            // reads -0.025; the capsule moves 0.005 + 0.025 = 0.03 and ends a full skin away.
            capsule.center += gap.normal * (skin / 2 - gap.distance);
            isFree = false;
        }
        if (isFree) return;
    }
}

void Walker::Walk(Vector3 motion) {
    Vector3 wanted = motion;
    // Slides along up to four obstacles. It stops when what is left no longer points the wanted
    // way, which would make it tremble in corners.
    for (int i = 0; i < 4 && Length(motion) > 1e-5f && Dot(motion, wanted) > 0; i++) {
        Vector3 before = capsule.center;
        Obstacle obstacle = Advance(motion);
        if (!obstacle.proxy) return;
        Touch(obstacle);
        motion -= capsule.center - before;
        if (canStep && !IsGentle(obstacle.normal) && TryStep(motion)) return;
        // What is too steep is a wall, however it leans.
        Vector3 normal = IsGentle(obstacle.normal) ? obstacle.normal : Flat(obstacle.normal);
        // Takes out the part that goes into the obstacle. On a gentle slope the rest leads uphill;
        // at a wall the flat normal keeps it level.
        motion -= normal * Dot(motion, normal);
    }
}

// Up, forward and down again. Unless this ends on ground that carries, or above none at all, the
// capsule goes back to where it was.
bool Walker::TryStep(Vector3 motion) {
    Vector3 before = capsule.center;
    float highest = capsule.GetBounds().Min().y + stepHeight;
    Advance({0, stepHeight, 0});
    // Under a low ceiling it rises less than a full step, and must come down by only that much.
    float height = capsule.center.y - before.y;
    Vector3 above = capsule.center;
    Advance(motion);
    if (Distance(above, capsule.center) > 1e-4f) {
        Obstacle ground = Advance({0, -height, 0});
        // Its round end would also roll over higher edges.
        if (!ground.proxy || (ground.point.y <= highest && CarriesFeet(ground))) {
            Touch(ground);
            return true;
        }
    }
    capsule.center = before;
    return false;
}

void Walker::Fall(float depth) {
    // Walking, it follows the ground down as far as it would climb. In any case it feels what it stands on.
    float follow = canStep ? stepHeight : 2 * skin;
    for (int i = 0; i < 3; i++) {
        float before = capsule.center.y;
        Obstacle ground = Look({0, -1, 0}, depth + follow + skin);
        if (ground.proxy && CarriesFeet(ground)) {
            // Goes past the depth asked for, down to the ground that was seen, so that it does not
            // hop down stairs and slopes.
            Advance({0, -depth - follow, 0});
            Touch(ground);
            isGrounded = true;
            return;
        }
        ground = Advance({0, -depth, 0});
        if (!ground.proxy) return;
        // Too steep to stand on: it slides down.
        Touch(ground);
        // What is left of the fall: of a depth of 1 with 0.4 done, y is -0.6. Without its part
        // into the slope it leads down along it.
        Vector3 rest{0, before - capsule.center.y - depth, 0};
        Touch(Advance(rest - ground.normal * Dot(rest, ground.normal)));
        depth -= before - capsule.center.y;
    }
}

Walker::Obstacle Walker::Look(Vector3 direction, float length) const {
    Obstacle nearest;
    for (const ColliderProxy* proxy : obstacles) {
        Contact contact;
        if (!Sweep(capsule, direction, length, proxy->shape, contact)) continue;
        nearest = {contact, proxy};
        // Each further sweep reaches only as far as the nearest hit so far.
        length = contact.distance;
    }
    return nearest;
}

Walker::Obstacle Walker::Advance(Vector3 motion) {
    float length = Length(motion);
    if (length < 1e-6f) return {};
    Vector3 direction = motion / length;
    // Looks a skin further than it goes, so that it also keeps its distance from something just
    // behind the end.
    Obstacle obstacle = Look(direction, length + skin);
    if (obstacle.proxy) {
        float closing = -Dot(obstacle.normal, direction);
        // The skin is meant along the normal. Head on it stops 0.01 early, at closing 0.5 it stops
        // 0.02 early. The clamp prevents a step backward when it is already nearer.
        length = std::clamp(obstacle.distance - skin / closing, 0.f, length);
    }
    capsule.center += direction * length;
    return obstacle;
}

/// On an edge the normal leans, but the ground behind it decides.
bool Walker::CarriesFeet(const Obstacle& obstacle) const {
    if (IsGentle(obstacle.normal)) return true;
    for (float depth : {0.02f, 0.12f}) {  // Many edges are rounded.
        Vector3 behind = obstacle.point - Flat(obstacle.normal) * depth;
        // Higher than the way in, so that ground rising or dropping by 45 degrees from the edge is
        // still met by the ray.
        float height = depth + 0.03f;
        Contact ground;
        if (Raycast({behind + Vector3::Up() * height, -Vector3::Up()}, 2 * height, obstacle.proxy->shape,
                    ground) &&
            IsGentle(ground.normal))
            return true;
    }
    return false;
}

void Walker::Touch(const Obstacle& obstacle) {
    // Once the array is full, further colliders are not noted.
    if (!obstacle.proxy || touchedCount == touched.size()) return;
    Ref<Collider> collider = &obstacle.proxy->collider;
    if (std::ranges::find(Touched(), collider) == Touched().end()) touched[touchedCount++] = collider;
}

}  // namespace Engine::Detail
