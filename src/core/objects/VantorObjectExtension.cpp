/*
 * Applies one change to a scene object and its children by walking their components of one kind,
 * and adds small setters for capsules and a reader of gradient keys. The functions keep no state
 * between calls.
 */
#include "core/objects/VantorObjectExtension.h"

#include "core/numbers/MathUtil.h"
#include "core/numbers/WrappedGradient.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/rendering/ParticleSystem.h"
#include "engine/ui/Graphic.h"

namespace Zelk::VantorObjectExtension {

void ReplaceLayerRecursively(const Ref<SceneObject>& object, int dest, int src) {
    auto replace = [&](Transform& transform) {
        const Ref<SceneObject>& each = transform.GetSceneObject();
        // Objects on other layers keep theirs: with src 0 and dest 5, a child on layer 3 stays on
        // 3.
        if (each->Layer() == src) each->SetLayer(dest);
    };
    object->ForEachComponentInChildren<Transform>(replace, true);
}

void DisableRaycastTarget(const Ref<SceneObject>& object) {
    object->ForEachComponentInChildren<Graphic>([](Graphic& graphic) { graphic.SetRaycastTarget(false); });
}

void IgnorePhysicsChildren(const Ref<SceneObject>& object) {
    std::vector<Ref<Collider>> colliders = object->GetComponentsInChildren<Collider>();
    // Each pair is met from both sides, so three colliders make six calls. Colliders added later
    // are not covered.
    for (const Ref<Collider>& one : colliders)
        for (const Ref<Collider>& other : colliders)
            if (one != other) one->Ignore(*other);
}

void SetRadius(CapsuleCollider& capsule, float radius) {
    // A value that is about the same is not written, so repeated calls leave the collider
    // untouched.
    if (!MathUtil::Approximately(capsule.Radius(), radius)) capsule.SetRadius(radius);
}

void SetHeight(CapsuleCollider& capsule, float height) {
    if (!MathUtil::Approximately(capsule.Height(), height)) capsule.SetHeight(height);
}

void PlayParticles(const Ref<SceneObject>& object) {
    // Switched on before its systems play; StopParticles goes the opposite way and stops them
    // while the object is still active.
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
