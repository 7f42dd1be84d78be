#pragma once

#include "engine/scene/Transform.h"
#include "engine/ui/detail/ForEachActive.h"

namespace Engine {

namespace Detail {
void LogEventError(const Component& component);
}  // namespace Detail

/// Sends an event to an object, as if the event system had sent it:
///
///     SendEvent(cell, &PressHandler::OnPointerDown, event);
///
/// False when no component there handles it. An error of a handler is logged.
template <class Handler, class... Parameters, class... Arguments>
bool SendEvent(const Ref<SceneObject>& object, void (Handler::*callback)(Parameters...),
               Arguments&&... arguments) {
    return object && Detail::ForEachActive<Handler>(*object, [&](Handler& handler) {
               try {
                   (handler.*callback)(arguments...);
               } catch (...) {
                   Detail::LogEventError(dynamic_cast<Component&>(handler));
               }
           });
}

/// The object that would get an event which happens to this one: itself or the nearest one above it that
/// handles it. Null when there is none.
template <class Handler>
Ref<SceneObject> FindHandler(const Ref<SceneObject>& object) {
    if (!object) return nullptr;
    for (Ref<Transform> at = object->GetTransform(); at; at = at->Parent())
        if (Detail::HasActive<Handler>(*at->GetSceneObject())) return at->GetSceneObject();
    return nullptr;
}

}  // namespace Engine
