#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {

namespace Detail {
void LogEventError(const Component& component);

template <class Handler, class Action>
bool ForEachHandler(const Ref<SceneObject>& object, Action action) {
    if (!object || !object->IsActiveInHierarchy()) return false;
    bool isAny = false;
    object->ForEachComponent<Handler>([&](Handler& handler) {
        auto* component = dynamic_cast<Component*>(&handler);
        if (!component || !component->IsActiveAndEnabled()) return;
        isAny = true;
        action(handler, *component);
    });
    return isAny;
}
}  // namespace Detail

/// Lets an object hear of an event, as if the event system had sent it:
///
///     SendEvent(cell, &PressHandler::OnPointerDown, event);
///
/// False when nobody there listens. An error of a listener is logged.
template <class Handler, class... Parameters, class... Arguments>
bool SendEvent(const Ref<SceneObject>& object, void (Handler::*callback)(Parameters...),
               Arguments&&... arguments) {
    return Detail::ForEachHandler<Handler>(object, [&](Handler& handler, const Component& component) {
        try {
            (handler.*callback)(arguments...);
        } catch (...) {
            Detail::LogEventError(component);
        }
    });
}

/// Who would hear of an event that happens to the object: itself or the nearest one above it. None when
/// nobody would.
template <class Handler>
Ref<SceneObject> FindHandler(const Ref<SceneObject>& object) {
    if (!object) return nullptr;
    for (Ref<Transform> at = object->GetTransform(); at; at = at->Parent())
        if (Detail::ForEachHandler<Handler>(at->GetSceneObject(), [](auto&, auto&) {}))
            return at->GetSceneObject();
    return nullptr;
}

}  // namespace Engine
