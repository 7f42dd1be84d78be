#pragma once

#include "engine/scene/SceneObject.h"
#include "zelk/scene_objects/Fwd.h"

namespace Zelk {

/// A parameter that takes a scene object or one of its components, mostly `this`. Null, or something
/// destroyed, means no object.
class ObjectOrComponent {
public:
    ObjectOrComponent(const Ref<SceneObject>& object) : object(object) {}
    ObjectOrComponent(SceneObject* object) : object(object) {}
    template <std::derived_from<Component> T>
    ObjectOrComponent(const Ref<T>& component) : object(component ? component->GetSceneObject() : nullptr) {}
    ObjectOrComponent(const Component* component) : object(component->GetSceneObject()) {}

    operator const Ref<SceneObject>&() const { return object; }
    explicit operator bool() const { return bool(object); }
    SceneObject* operator->() const { return object.operator->(); }

private:
    Ref<SceneObject> object;
};

}  // namespace Zelk
