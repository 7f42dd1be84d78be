/*
 * Helpers that act on an object and its children, or on a single body, capsule or gradient,
 * through the engine's own interfaces. They keep no state between calls. The child helpers pass a
 * small function to the engine's search or take the list it returns, and the explosion helpers
 * share one measure of distance.
 */
#include "zelk/core/objects/VantorObjectExtension.h"

#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/flat/Collider2D.h"
#include "engine/physics/flat/Rigidbody2D.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/ui/Graphic.h"
#include "zelk/core/numbers/MathUtil.h"
#include "zelk/core/numbers/WrappedGradient.h"

namespace Zelk::VantorObjectExtension {

void ReplaceLayerRecursively(const Ref<SceneObject>& object, int dest, int src) {
    auto replace = [&](Transform& transform) {
        const Ref<SceneObject>& each = transform.GetSceneObject();
        if (each->Layer() == src) each->SetLayer(dest);
    };
    // The flag takes in inactive objects too; the other searches here leave it out and so reach
    // only what is active.
    object->ForEachComponentInChildren<Transform>(replace, true);
}

void DisableRaycastTarget(const Ref<SceneObject>& object) {
    object->ForEachComponentInChildren<Graphic>([](Graphic& graphic) { graphic.SetRaycastTarget(false); });
}

namespace {

// Goes over each pair in both directions, so three colliders make six calls and the work grows
// with the square of their number.
template <class T>
void IgnoreEachOther(const std::vector<Ref<T>>& colliders) {
    for (const Ref<T>& one : colliders)
        for (const Ref<T>& other : colliders)
            if (one != other) one->Ignore(*other);
}

/// 1 at the middle, 0 at the radius.
float ShareOfExplosion(const Rigidbody2D& body, Vector2 position, float radius) {
    // Falls evenly with distance: with a radius of 4, a body 3 away gets 1 - 3/4 = 0.25. Beyond
    // the radius it is negative, so callers must test it before they use it as a factor.
    return 1 - Distance(body.GetTransform()->Position().Xy(), position) / radius;
}

}  // namespace

void IgnorePhysicsChildren(const Ref<SceneObject>& object) {
    IgnoreEachOther(object->GetComponentsInChildren<Collider>());
}

void IgnorePhysics2DChildren(const Ref<SceneObject>& object) {
    IgnoreEachOther(object->GetComponentsInChildren<Collider2D>());
}

void AddExplosionForce(Rigidbody2D& body, float explosionForce, Vector2 explosionPosition,
                       float explosionRadius) {
    float share = ShareOfExplosion(body, explosionPosition, explosionRadius);
    // Written as a negation so that NaN leaves here as well, which a radius of 0 gives for a body
    // exactly at the centre (0/0).
    if (!(share > 0)) return;
    Vector2 direction = Normalized(body.GetTransform()->Position().Xy() - explosionPosition);
    body.AddForce(direction * explosionForce * share);
}

void AddExplosionForce(Rigidbody2D& body, float explosionForce, Vector2 explosionPosition,
                       float explosionRadius, float upliftModifier) {
    // The call below makes the same test for its own push, but the lift after it needs one too, or
    // bodies out of range would still rise.
    if (!(ShareOfExplosion(body, explosionPosition, explosionRadius) > 0)) return;
    AddExplosionForce(body, explosionForce, explosionPosition, explosionRadius);
    // Does not weaken with distance: a modifier of 1 and a radius of 4 give 0.75 of the force
    // anywhere inside. A modifier above the radius turns the sign and presses the body down.
    body.AddForce({0, explosionForce * (1 - upliftModifier / explosionRadius)});
}

void SetRadius(CapsuleCollider& capsule, float radius) {
    if (!MathUtil::Approximately(capsule.Radius(), radius)) capsule.SetRadius(radius);
}

void SetHeight(CapsuleCollider& capsule, float height) {
    if (!MathUtil::Approximately(capsule.Height(), height)) capsule.SetHeight(height);
}

void PlayParticles(const Ref<SceneObject>& object) {
    object->SetActive(true);
    object->ForEachComponentInChildren<ParticleSystem>([](ParticleSystem& system) { system.Play(); });
}

void StopParticles(const Ref<SceneObject>& object) {
    object->ForEachComponentInChildren<ParticleSystem>([](ParticleSystem& system) { system.Stop(); });
    object->SetActive(false);
}

std::vector<float> GetKeys(const Gradient& gradient) {
    std::vector<float> times = DistinctKeyTimes(gradient);
    std::ranges::sort(times);
    return times;
}

}  // namespace Zelk::VantorObjectExtension
