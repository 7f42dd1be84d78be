#pragma once

#include "engine/base/Errors.h"
#include "engine/scene/Scene.h"
#include "zelk/core/pools/ListPool.h"
#include "zelk/scene_objects/ObjectOrComponent.h"

// Everyday work with scene objects: their components, their children, and what is above and below them. Each
// function takes the object or one of its components:
//
//     RequireComponent<Shaker>(this)->Shake();
//     for (const Ref<SceneObject>& wagon : ChildrenListPool(train)) wagon->SetActive(true);
//
// FindObjects.h finds objects by name.

namespace Zelk {

namespace Detail {
[[noreturn]] void FailComponent(std::string_view text, const std::type_info& wanted);
}

// Components.

/// Adds a missing component; fails when the object can take none.
template <class T>
Ref<T> RequireComponent(const ObjectOrComponent& object);
/// Answers whether it had to be added.
template <class T>
bool RequireComponent(const ObjectOrComponent& object, Ref<T>& component);
Ref<Component> RequireComponent(const ObjectOrComponent& object, const TypeInfo& type);
/// Null when the object can take no such component, and for null.
template <class T>
Ref<T> RequireComponentNoException(const ObjectOrComponent& object);
/// Fails when there is no such component.
template <class T>
Ref<T> ExpectComponent(const ObjectOrComponent& object);
Ref<Component> ExpectComponent(const ObjectOrComponent& object, const TypeInfo& type);
/// At the end of the frame. Does nothing when there is no such component.
template <class T>
void RemoveComponent(const ObjectOrComponent& object) {
    Destroy(object->TryGetComponent<T>());
}
template <class T>
void RemoveComponentImmediate(const ObjectOrComponent& object) {
    DestroyNow(object->TryGetComponent<T>());
}

template <class T>
auto GetComponentsListPool(const ObjectOrComponent& object);
ListPool<Ref<Component>>::Handle GetComponentsListPool(const ObjectOrComponent& object, const TypeInfo& type);
/// Those of the object first, then those below it, depth first.
template <class T>
auto GetComponentsInChildrenListPool(const ObjectOrComponent& object, bool includeInactive = false);
/// In all scenes, without templates.
template <class T>
auto FindObjectsOfTypeListPool(bool includeInactive = false) {
    return ToListPool(Scenes::FindAll<T>(includeInactive));
}

// What is above and below an object.

using ObjectList = ListPool<Ref<SceneObject>>::Handle;

/// Null for a root, and for null.
Ref<SceneObject> Parent(const ObjectOrComponent& object);
/// "Frame/Title" steps down. Null when there is no such child.
Ref<SceneObject> Child(const ObjectOrComponent& object, std::string_view name);
Ref<SceneObject> Child(const ObjectOrComponent& object, int index);
/// Makes a missing child.
Ref<SceneObject> RequireChild(const ObjectOrComponent& object, std::string_view name);

/// A new one, with a neutral local pose.
Ref<SceneObject> AddChild(const ObjectOrComponent& object, std::string_view name);
/// Moves it here, with a neutral local pose.
Ref<SceneObject> AddChild(const ObjectOrComponent& object, const Ref<SceneObject>& child);
Ref<SceneObject> AddChild(const ObjectOrComponent& object, const Ref<SceneObject>& child,
                          std::string_view name);

using ObjectTest = Function<bool(const Ref<SceneObject>&)>;
/// At the end of the frame; all, or those that pass a test.
void DestroyChildren(const ObjectOrComponent& object, const ObjectTest& test = nullptr);
int GetChildCount(const ObjectOrComponent& object, const ObjectTest& test = nullptr);

ObjectList ChildrenListPool(const ObjectOrComponent& object);
/// All children, then what is below the last of them that has children, and so on. Searches by name find
/// things in this order.
ObjectList DescendantsListPool(const ObjectOrComponent& object);
ObjectList DescendantsWithSelfListPool(const ObjectOrComponent& object);
/// The parent first.
ObjectList AncestorsListPool(const ObjectOrComponent& object);
ObjectList AncestorsWithSelfListPool(const ObjectOrComponent& object);

/// Of the loaded scenes of that name; without one, of all loaded scenes, persistent objects last.
ObjectList RootObjectsListPool(std::string_view scene = {});
/// The same with everything below each root.
ObjectList AllObjectsListPool(std::string_view scene = {});

// Switches for all that is on an object and below it, inactive objects left out.

void SetMeshRendererEnabled(const ObjectOrComponent& object, bool enable);
void SetColliderEnabled(const ObjectOrComponent& object, bool enable);
/// Which of their meshes models show: 0 the near one, 1 the far one, -1 whichever serves. A DetailGroup shows
/// its level of that number.
void SetLOD(const ObjectOrComponent& object, int level);
/// Whether shiny models mirror what the environment shows, or plain white.
void SetReflectionProbe(const ObjectOrComponent& object, bool enable);

template <class T>
Ref<T> RequireComponentNoException(const ObjectOrComponent& object) {
    if (!object) return nullptr;
    Ref<T> present = object->TryGetComponent<T>();
    return present || !TypeOf<T>().CanCreate() ? present : object->AddComponent<T>();
}

template <class T>
Ref<T> RequireComponent(const ObjectOrComponent& object) {
    Ref<T> component = object->TryGetComponent<T>();
    if (!component) component = RequireComponentNoException<T>(object);
    if (!component) Detail::FailComponent("Bad AddComponent ", typeid(T));
    return component;
}

template <class T>
bool RequireComponent(const ObjectOrComponent& object, Ref<T>& component) {
    component = object->TryGetComponent<T>();
    if (component) return false;
    component = RequireComponent<T>(object);
    return true;
}

template <class T>
Ref<T> ExpectComponent(const ObjectOrComponent& object) {
    if (Ref<T> component = object->TryGetComponent<T>()) return component;
    Detail::FailComponent("Bad ExpectComponent ", typeid(T));
}

template <class T>
auto GetComponentsListPool(const ObjectOrComponent& object) {
    auto list = ListPool<Ref<T>>::Rent();
    object->ForEachComponent<T>([&](T& component) { list->push_back(&component); });
    return list;
}

template <class T>
auto GetComponentsInChildrenListPool(const ObjectOrComponent& object, bool includeInactive) {
    auto list = ListPool<Ref<T>>::Rent();
    object->ForEachComponentInChildren<T>([&](T& component) { list->push_back(&component); },
                                          includeInactive);
    return list;
}

}  // namespace Zelk
