#pragma once

#include <algorithm>
#include <tuple>
#include <vector>

#include "engine/math/Gradient.h"
#include "engine/physics/Fwd.h"
#include "engine/physics/flat/Fwd.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "zelk/core/Fwd.h"

namespace Zelk::VantorObjectExtension {

/// On the object and everything below it that is on layer `src`. SceneObject::SetLayerRecursively asks for no
/// layer.
void ReplaceLayerRecursively(const Ref<SceneObject>& object, int dest, int src);
/// Touches pass through all graphics of the object and of what is active below it.
void DisableRaycastTarget(const Ref<SceneObject>& object);

/// The colliders of the object and of what is active below it go through each other.
void IgnorePhysicsChildren(const Ref<SceneObject>& object);
/// The same for the flat physics.
void IgnorePhysics2DChildren(const Ref<SceneObject>& object);

/// Pushes a body away from a point: the harder, the nearer it is, and not at all from the radius on.
void AddExplosionForce(Rigidbody2D& body, float explosionForce, Vector2 explosionPosition,
                       float explosionRadius);
/// Lifts it, too, by as much as the modifier is smaller than the radius, wherever it is within that.
void AddExplosionForce(Rigidbody2D& body, float explosionForce, Vector2 explosionPosition,
                       float explosionRadius, float upliftModifier);

// For every frame: a capsule that has nearly that size already is left alone, so that the world need not
// find its place anew.
void SetRadius(CapsuleCollider& capsule, float radius);
void SetHeight(CapsuleCollider& capsule, float height);

/// Shows an object and starts its particles, and those of what is active below it.
void PlayParticles(const Ref<SceneObject>& object);
/// Stops them and hides the object.
void StopParticles(const Ref<SceneObject>& object);

/// Those of the object and what is active below it, from left to right, then from below, then from the front.
template <class T>
std::vector<Ref<T>> GetComponentsInChildrenXYZSorted(const Ref<SceneObject>& object) {
    std::vector<Ref<T>> components = object->GetComponentsInChildren<T>();
    std::ranges::sort(components, {}, [](const Ref<T>& component) {
        Vector3 position = component->GetTransform()->Position();
        return std::tuple(position.x, position.y, position.z);
    });
    return components;
}

/// Where a gradient's colour or opacity has keys, ascending. Times that agree in steps of 1/262144 are one.
std::vector<float> GetKeys(const Gradient& gradient);

}  // namespace Zelk::VantorObjectExtension
