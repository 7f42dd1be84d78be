#pragma once

#include <array>
#include <span>

#include "engine/base/Object.h"
#include "engine/physics/detail/Solids.h"

namespace Engine {
class Collider;
}

namespace Engine::Detail {

struct ColliderProxy;

struct WalkOptions {
    float slopeLimit;
    float stepHeight;
    unsigned passedLayers;
    bool wasGrounded;
};

/// One move of a character: how far its capsule gets, and what it runs into.
class Walker {
public:
    Walker(const Collider& self, const Solid& capsule, Vector3 motion, const WalkOptions& options);

    Vector3 Way() const { return capsule.center - start; }
    bool IsGrounded() const { return isGrounded; }
    std::span<const Ref<Collider>> Touched() const { return {touched.data(), touchedCount}; }

private:
    struct Obstacle : Contact {
        const ColliderProxy* proxy = nullptr;  // Null when the way is free.
    };

    void FindObstacles(const Collider& self, Vector3 motion, unsigned passedLayers);
    /// Out of what has come too close since the last move.
    void BackOff();
    /// Along the ground and along walls, up slopes and steps.
    void Walk(Vector3 motion);
    bool TryStep(Vector3 motion);
    void Fall(float depth);

    Obstacle Look(Vector3 direction, float length) const;
    /// As far as it goes, and what is in the way.
    Obstacle Advance(Vector3 motion);
    bool IsGentle(Vector3 normal) const { return normal.y >= gentle; }
    bool CarriesFeet(const Obstacle& obstacle) const;
    void Touch(const Obstacle& obstacle);

    Solid capsule;
    Vector3 start;
    float gentle;  // The least upward part of the normal of ground.
    float stepHeight;
    bool canStep;
    bool isGrounded = false;
    std::array<Ref<Collider>, 16> touched;
    std::size_t touchedCount = 0;
};

}  // namespace Engine::Detail
