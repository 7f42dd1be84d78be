#pragma once

#include <span>

#include "engine/physics/Fwd.h"
#include "engine/physics/detail/Shape.h"
#include "engine/scene/Transform.h"

struct btDbvtNode;

namespace Engine::Detail {

/// A collider's part in the world, from its enabling to its disabling.
struct ColliderProxy final : TransformWatcher {
    explicit ColliderProxy(Collider& collider);
    ~ColliderProxy() override;
    /// Null when the collider is gone or disabled.
    static ColliderProxy* TryGet(const Ref<Collider>& collider);

    /// The shape, the pose or the rigidbody may be another one.
    void MarkChanged();
    void OnMoved() override { MarkChanged(); }
    void Update();

    Shape shape;
    Collider& collider;
    const SceneObject& object;
    /// Changes whenever the collider or its rigidbody begins anew. Never used twice.
    unsigned id;
    bool isTrigger = false;
    /// Triggers notice it.
    bool isMover = false;
    /// Of the rigidbody; 0 without one.
    unsigned bodyId = 0;
    Ref<SceneObject> bodyObject;

    btDbvtNode* leaf = nullptr;  // Null while there is nothing to touch.
    int placeInChanged = -1;
    int placeInMovers = -1;
};

/// All enabled colliders, sorted by place. What has changed is brought up to date by the next search.
class ColliderWorld {
public:
    static void Update();

    // Good until the next search.
    static std::span<ColliderProxy* const> FindIn(const Bounds& box);
    /// What a box with these extents may meet on its way. The direction has the length 1.
    static std::span<ColliderProxy* const> FindAlong(const Ray& ray, Vector3 extents, float length);

    /// Those that triggers notice.
    static std::span<ColliderProxy* const> Movers();

    // Makes movers of the colliders on the object and below, and ends that.
    static void AddBody(const SceneObject& object);
    static void RemoveBody(const SceneObject& object);
};

}  // namespace Engine::Detail
