#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine::Detail {

/// Calls the action for the object's components of that class, or with that interface, that are active and
/// enabled, in their order. False when there is none.
template <class T, class Action>
bool ForEachActive(const SceneObject& object, Action action) {
    bool isAny = false;
    object.ForEachComponent<T>([&](T& part) {
        if (!dynamic_cast<Component&>(part).IsActiveAndEnabled()) return;
        isAny = true;
        action(part);
    });
    return isAny;
}

template <class T>
bool HasActive(const SceneObject& object) {
    return ForEachActive<T>(object, [](T&) {});
}

}  // namespace Engine::Detail
