#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"

namespace Engine {
namespace Detail {

template <class T>
T* CastComponent(const Ref<Component>& component) {
    return dynamic_cast<T*>(component.Get());
}
[[noreturn]] void FailComponent(const SceneObject& object, const std::type_info& wanted);

}  // namespace Detail

template <class T>
Ref<T> SceneObject::TryGetComponent() const {
    for (const Ref<Component>& component : components)
        if (T* found = Detail::CastComponent<T>(component)) return found;
    return nullptr;
}

template <class T>
T& SceneObject::GetComponent() const {
    if (Ref<T> found = TryGetComponent<T>()) return *found;
    Detail::FailComponent(*this, typeid(T));
}

template <class T, class Function>
void SceneObject::ForEachComponent(Function function) const {
    for (std::size_t i = 0; i < components.size(); i++)
        if (T* found = Detail::CastComponent<T>(components[i])) function(*found);
}

template <class T, class Function>
void SceneObject::ForEachComponentInChildren(Function function, bool includeInactive) const {
    if (!includeInactive && !isActiveInHierarchy) return;
    ForEachComponent<T>(function);
    for (int i = 0; transform && i < transform->ChildCount(); i++)
        transform->Child(i)->GetSceneObject()->template ForEachComponentInChildren<T>(function,
                                                                                      includeInactive);
}

template <class T>
Ref<T> SceneObject::TryGetComponentInChildren(bool includeInactive) const {
    if (!includeInactive && !isActiveInHierarchy) return nullptr;
    if (Ref<T> own = TryGetComponent<T>()) return own;
    for (Transform* child : transform->Children())
        if (Ref<T> found = child->GetSceneObject()->template TryGetComponentInChildren<T>(includeInactive))
            return found;
    return nullptr;
}

template <class T>
Ref<T> SceneObject::TryGetComponentInParents(bool includeInactive) const {
    for (Ref<Transform> at = transform; at; at = at->Parent()) {
        const Ref<SceneObject>& object = at->GetSceneObject();
        if (!includeInactive && !object->isActiveInHierarchy) continue;
        if (Ref<T> found = object->template TryGetComponent<T>()) return found;
    }
    return nullptr;
}

template <class T>
std::vector<Ref<T>> SceneObject::GetComponentsInChildren(bool includeInactive) const {
    std::vector<Ref<T>> found;
    ForEachComponentInChildren<T>([&](T& component) { found.push_back(&component); }, includeInactive);
    return found;
}

}  // namespace Engine
