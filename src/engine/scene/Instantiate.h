#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

/// A copy of an object, a component's object or a template, with everything below it: saved members only,
/// references inside the hierarchy aimed at the copies. Named "Original(Clone)". Callbacks have run on
/// return, when the copy is active.

/// At the root of the active scene when `parent` is null. The copy has the original's local pose, or its pose
/// in the world when asked.
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Ref<Transform>& parent = nullptr,
                             bool keepWorldPose = false);
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, Vector3 position, Quaternion rotation,
                             const Ref<Transform>& parent = nullptr);

/// Copies the component's object and gives the same component of the copy.
template <class T>
    requires std::derived_from<T, Component>
Ref<T> Instantiate(const Ref<T>& original, const Ref<Transform>& parent = nullptr,
                   bool keepWorldPose = false) {
    const auto& components = original->GetSceneObject()->Components();
    std::size_t index = 0;
    while (components[index] != original) index++;
    Ref<SceneObject> copy = Instantiate(original->GetSceneObject(), parent, keepWorldPose);
    return Ref<T>(static_cast<T*>(copy->Components()[index].Get()));
}

}  // namespace Engine
