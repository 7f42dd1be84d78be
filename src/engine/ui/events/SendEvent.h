#pragma once

#include "engine/scene/Transform.h"
#include "engine/ui/detail/ForEachActive.h"

namespace Engine {

namespace Detail {
void LogEventError(const Component& component);
}  // namespace Detail

/// Lets an object hear of an event, as if the event system had sent it:
///
///     SendEvent(cell, &PressHandler::OnPointerDown, event);
///
/// False when nobody there listens. An error of a listener is logged.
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

/// Who would hear of an event that happens to the object: itself or the nearest one above it. None when
/// nobody would.
template <class Handler>
Ref<SceneObject> FindHandler(const Ref<SceneObject>& object) {
    if (!object) return nullptr;
    for (Ref<Transform> at = object->GetTransform(); at; at = at->Parent())
        if (Detail::HasActive<Handler>(*at->GetSceneObject())) return at->GetSceneObject();
    return nullptr;
}

}  // namespace Engine
